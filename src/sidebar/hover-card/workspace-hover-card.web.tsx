import { startTransition, useEffect, useEffectEvent, useRef, useState, type RefObject } from "react";
import { useTranslation } from "react-i18next";
import { View, type HostInstance } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { inlineDynamicStyle } from "@/ui/controls/inline-dynamic-style";
import { domElement } from "@/ui/dom-element";
import { mergeRefs } from "@/ui/merge-refs";
import type { Rect } from "@/ui/overlays/floating-types";
import { FloatingSurface } from "@/ui/overlays/floating-surface";
import { Overlay } from "@/ui/overlays/overlay";
import { useOverlayLayer } from "@/ui/overlays/overlay-layers";
import { useAnchoredPosition } from "@/ui/overlays/use-anchored-position";
import { useHoverSafeZone } from "@/ui/overlays/use-hover-safe-zone";
import type { SidebarWorkspaceEntry } from "../model/workspace-entry";
import { WorkspaceFacts } from "./workspace-facts";

interface Props {
  rowRef: RefObject<HostInstance | null>;
  entry: SidebarWorkspaceEntry;
  /** The mouse is over the row. */
  isOver: boolean;
  /** The row is dragged, or something else of it is open: the card goes at once, and comes with the next visit. */
  isBlocked: boolean;
}

/** Time to get from the row to the card. */
const CLOSE_DELAY_MS = 100;

/** Moves the card that came up last. A mouse that has reached another row is done with it, and two would overlap. */
let placeLast: ((anchorRect: Rect | null) => void) | undefined;

/** The facts of a workspace, beside its row for as long as a mouse rests on either. */
export function WorkspaceHoverCard({ rowRef, entry, isOver, isBlocked }: Props) {
  // Where the row was when the card opened: the card stays there while the list scrolls.
  const [anchorRect, setAnchorRect] = useState<Rect | null>(null);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const stay = () => clearTimeout(timer.current);
  const leave = () => {
    stay();
    timer.current = setTimeout(() => setAnchorRect(null), CLOSE_DELAY_MS);
  };
  const follow = useEffectEvent((isMouseOver: boolean) => {
    if (!isMouseOver) return leave();
    stay();
    if (isBlocked) return;
    if (placeLast !== setAnchorRect) placeLast?.(null);
    placeLast = setAnchorRect;
    const rect = domElement(rowRef.current)?.getBoundingClientRect() ?? null;
    // The row lights up first, and a mouse that only passes does not wait for cards.
    startTransition(() => setAnchorRect(rect));
  });
  useEffect(() => follow(isOver), [isOver]);
  useEffect(() => () => clearTimeout(timer.current), []);
  if (isBlocked && anchorRect) setAnchorRect(null);
  return (
    anchorRect &&
    !isBlocked && <OpenCard rowRef={rowRef} anchorRect={anchorRect} entry={entry} onStay={stay} onLeave={leave} />
  );
}

interface OpenCardProps extends Omit<Props, "isOver" | "isBlocked"> {
  anchorRect: Rect;
  onStay: () => void;
  onLeave: () => void;
}

function OpenCard({ rowRef, anchorRect, entry, onStay, onLeave }: OpenCardProps) {
  const { t } = useTranslation();
  const card = useRef<HostInstance>(null);
  const layer = useOverlayLayer("floating");
  const { left, top, isPlaced, setSurface } = useAnchoredPosition(
    { anchorRef: rowRef, anchorRect, side: "right", align: "start", offset: 4 },
    8,
  );
  useHoverSafeZone({
    enabled: true,
    triggerRef: rowRef,
    contentRef: card,
    onEnterSafeZone: onStay,
    onLeaveSafeZone: onLeave,
  });
  return (
    <Overlay layer={layer}>
      <FloatingSurface
        ref={mergeRefs(card, setSurface)}
        fadeMs={80}
        role="menu"
        aria-label={t("workspace.hoverCard.scriptsAccessibility")}
        testID="workspace-hover-card"
        style={styles.card}
        frameStyle={inlineDynamicStyle({ left, top, visibility: isPlaced ? "visible" : "hidden" })}
      >
        <View style={styles.facts}>
          <WorkspaceFacts entry={entry} />
        </View>
      </FloatingSurface>
    </Overlay>
  );
}

const styles = StyleSheet.create(({ spacing }) => ({
  card: { position: "absolute", width: 260 },
  facts: { gap: spacing[1.5], padding: spacing[3] },
}));
