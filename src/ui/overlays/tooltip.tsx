import {
  cloneElement,
  createContext,
  use,
  useEffect,
  useId,
  useRef,
  useState,
  type ReactElement,
  type ReactNode,
  type Ref,
  type RefObject,
} from "react";
import { Pressable, Text, View, type HostInstance, type PressableProps } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { isNative } from "@/device/platform";
import { mergeRefs } from "../merge-refs";
import { latePart } from "../late-part";
import { useRetainedPanelActive } from "../retained-panel";
import type { Align, Side } from "./floating-types";
import { Overlay } from "./overlay";
import { useOverlayLayer } from "./overlay-layers";
import { useTooltipTriggerEvents } from "./use-tooltip-trigger-events";

const { Part: AnchoredSurface } = latePart(async () => (await import("./anchored-surface")).AnchoredSurface);

interface TooltipState {
  open: boolean;
  /** By a pointer that rests on the trigger, or by the keyboard's focus. */
  hover: (() => void) | undefined;
  /** By a tap: the only way there is without a pointer. */
  tap: (() => void) | undefined;
  hide: () => void;
  triggerRef: RefObject<HostInstance | null>;
  contentId: string;
}

const TooltipContext = createContext<TooltipState | null>(null);

function useTooltip(): TooltipState {
  const tooltip = use(TooltipContext);
  if (!tooltip) throw new Error("A tooltip's parts must stand within <Tooltip>.");
  return tooltip;
}

interface TooltipProps {
  /** How long the pointer rests on the trigger first, in milliseconds. */
  delayDuration?: number;
  /** Opens for a pointer and for the keyboard. */
  enabledOnDesktop?: boolean;
  /** Opens for a finger. */
  enabledOnMobile?: boolean;
  /** One TooltipTrigger and one TooltipContent. */
  children: ReactNode;
}

export function Tooltip({
  delayDuration = 300,
  enabledOnDesktop = true,
  enabledOnMobile = false,
  children,
}: TooltipProps) {
  const [openedBy, setOpenedBy] = useState<"hover" | "tap">();
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const triggerRef = useRef<HostInstance>(null);
  const contentId = useId();

  useEffect(() => () => clearTimeout(timer.current), []);

  const hide = () => {
    clearTimeout(timer.current);
    setOpenedBy(undefined);
  };
  const hover = () => {
    clearTimeout(timer.current);
    if (delayDuration > 0) timer.current = setTimeout(() => setOpenedBy("hover"), delayDuration);
    else setOpenedBy("hover");
  };
  const open = openedBy === "hover" ? enabledOnDesktop : openedBy === "tap" && enabledOnMobile;
  return (
    <TooltipContext
      value={{
        open,
        hover: enabledOnDesktop ? hover : undefined,
        tap: enabledOnMobile ? () => setOpenedBy("tap") : undefined,
        hide,
        triggerRef,
        contentId,
      }}
    >
      {children}
    </TooltipContext>
  );
}

interface AsChildProps {
  asChild: true;
  /** The control that the tooltip belongs to; it keeps its own reference and presses. */
  children: ReactElement<ChildProps>;
  /** The property by which the child takes a reference to its view. */
  triggerRefProp?: "ref" | "triggerRef";
  /** Keeps the tooltip closed, and leaves the child alone. */
  disabled?: boolean;
}

interface ChildProps {
  ref?: Ref<HostInstance>;
  triggerRef?: Ref<HostInstance>;
  onPress?: PressableProps["onPress"];
  "aria-disabled"?: boolean;
}

type TooltipTriggerProps = AsChildProps | (PressableProps & { asChild?: false });

export function TooltipTrigger(props: TooltipTriggerProps) {
  return props.asChild ? <ChildTrigger {...props} /> : <OwnTrigger {...props} />;
}

function ChildTrigger({ children, triggerRefProp = "ref", disabled = false }: AsChildProps) {
  const tooltip = useTooltip();
  const { triggerRef, tap } = tooltip;
  const { props } = children;
  useTooltipTriggerEvents(tooltip, !disabled, props["aria-disabled"] === true);
  return cloneElement(children, {
    [triggerRefProp]: mergeRefs(triggerRef, props[triggerRefProp]),
    ...(tap && !disabled && { onPress: alsoTap(tap, props.onPress) }),
  });
}

function OwnTrigger({ disabled, onPress, ...pressable }: PressableProps) {
  const tooltip = useTooltip();
  const { triggerRef, tap } = tooltip;
  useTooltipTriggerEvents(tooltip, true, disabled === true);
  return (
    <Pressable
      {...pressable}
      ref={triggerRef}
      // Not `disabled`: the pressable would no longer notice the pointer, and the tooltip could not say why it is
      // disabled.
      aria-disabled={disabled ?? undefined}
      onPress={tap ? alsoTap(tap, disabled ? undefined : onPress) : disabled ? undefined : onPress}
    />
  );
}

function alsoTap(tap: () => void, onPress: PressableProps["onPress"]): PressableProps["onPress"] {
  return (event) => {
    tap();
    onPress?.(event);
  };
}

interface TooltipContentProps {
  side?: Side;
  align?: Align;
  /** The gap between trigger and bubble. */
  offset?: number;
  maxWidth?: number;
  testID?: string;
  /** A text, or anything else. Without any the tooltip never opens. */
  children?: ReactNode;
}

export function TooltipContent({ children, ...bubble }: TooltipContentProps) {
  const { open } = useTooltip();
  const isActive = useRetainedPanelActive();
  return open && isActive && children ? <Bubble {...bubble}>{children}</Bubble> : null;
}

function Bubble({ side = "top", align = "center", offset = 6, maxWidth = 320, testID, children }: TooltipContentProps) {
  const { hide, triggerRef, contentId } = useTooltip();
  const layer = useOverlayLayer("floating");
  return (
    // A page's tooltip goes by itself, and must not hold anyone back.
    <Overlay layer={layer} onBack={isNative ? hide : undefined}>
      {/* On a page it must not catch the pointer; on a phone a tap beside it closes it. */}
      <View pointerEvents={isNative ? "box-none" : "none"} style={styles.window}>
        <AnchoredSurface
          open
          anchorRef={triggerRef}
          side={side}
          align={align}
          offset={offset}
          maxWidth={maxWidth}
          backdrop={isNative}
          onClose={hide}
          role="tooltip"
          id={contentId}
          testID={testID}
        >
          <View style={styles.bubble}>
            {typeof children === "string" ? <Text style={styles.text}>{children}</Text> : children}
          </View>
        </AnchoredSurface>
      </View>
    </Overlay>
  );
}

const styles = StyleSheet.create((theme) => ({
  window: { flex: 1 },
  bubble: { paddingVertical: theme.spacing[1.5], paddingHorizontal: theme.spacing[2] },
  text: { color: theme.colors.popoverForeground, ...theme.text.body },
}));
