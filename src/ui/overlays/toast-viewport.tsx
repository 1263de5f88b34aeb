/*
 * Draws the toast it is given, or none for null, and has a DismissalTimer decide when it goes.
 * Each new toast passes to the timer in an effect, the card pauses and resumes that timer while
 * the pointer is over it, and `onDismiss` carries the end back to the owner, which holds the
 * state. Variant tables choose icon and border. In the app shell the result goes through a portal;
 * in a panel it is drawn in place.
 */
import { useEffect, useMemo, type ReactNode } from "react";
import { Text, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { StyleSheet } from "react-native-unistyles";
import { inlineDynamicStyle } from "../controls/inline-dynamic-style";
import { CircleCheck, Info, TriangleAlert } from "../icons";
import {
  HEADER_INNER_HEIGHT,
  HEADER_INNER_HEIGHT_MOBILE,
  HEADER_TOP_PADDING_MOBILE,
  WORKSPACE_SECONDARY_HEADER_HEIGHT,
} from "../layout";
import { SPACING } from "../theme/scales";
import { ThemedIcon } from "../themed-icon";
import { useIsCompactFormFactor } from "../use-compact-form-factor";
import { DismissalTimer } from "./dismissal-timer";
import { FloatingSurface } from "./floating-surface";
import { OVERLAY_Z } from "./overlay-layers";
import { OverlayPortal } from "./overlay-portal";
import type { ToastRecord, ToastVariant } from "./toast-host";

interface Props {
  toast: ToastRecord | null;
  /**
   * Should keep its identity between drawings: the timer is built around it, and a new function
   * means a new timer.
   */
  onDismiss: (id: number) => void;
  /** Below the app's header, or at the top of the panel that this stands in. */
  placement?: "app-shell" | "panel";
}

export function ToastViewport({ toast, onDismiss, placement = "app-shell" }: Props) {
  const timer = useMemo(() => new DismissalTimer(onDismiss), [onDismiss]);
  // Depends on the timer too, so that a replaced timer is handed the toast that is already
  // showing. Null is passed on as well.
  useEffect(() => timer.show(toast), [timer, toast]);
  // Runs when the viewport goes or the timer is replaced, so that an old timer does not go on
  // beside the new one.
  useEffect(() => () => timer.stop(), [timer]);
  // Worked out for a panel as well, which has no use for it: hooks have to run at every drawing.
  const belowHeader = useBelowHeader();
  const isPanel = placement === "panel";
  // Both outer views are `box-none`: they span far more than the card, and presses beside it have
  // to reach what lies beneath.
  const viewport = (
    <View
      pointerEvents="box-none"
      style={[styles.viewport, inlineDynamicStyle({ top: isPanel ? SPACING[3] : belowHeader })]}
    >
      <View pointerEvents="box-none" style={styles.boundary}>
        {toast && (
          <FloatingSurface
            testID={toast.testID ?? "app-toast"}
            role="alert"
            accessible={false}
            fadeMs={140}
            onPointerEnter={() => timer.pause()}
            onPointerLeave={() => timer.resume()}
            style={[styles.card, borders[toast.variant]]}
          >
            <ToastIcon toast={toast} />
            {/* Another message begins afresh, and is read out even if it says the same. */}
            <ToastMessage key={toast.id} content={toast.content} />
          </FloatingSurface>
        )}
      </View>
    </View>
  );
  return isPanel ? viewport : <OverlayPortal>{viewport}</OverlayPortal>;
}

/** Also below a workspace's tabs, which can be reached all the while. */
function useBelowHeader(): number {
  const { top } = useSafeAreaInsets();
  const header = useIsCompactFormFactor()
    ? HEADER_TOP_PADDING_MOBILE + HEADER_INNER_HEIGHT_MOBILE
    : HEADER_INNER_HEIGHT;
  return top + header + WORKSPACE_SECONDARY_HEADER_HEIGHT + SPACING[2];
}

/**
 * Typed by `satisfies`, so a new variant without an entry here fails to compile. Null stands for
 * no icon.
 */
const icons = {
  default: null,
  info: <ThemedIcon icon={Info} size={18} color={(colors) => colors.palette.blue[300]} />,
  success: <ThemedIcon icon={CircleCheck} size={18} color={(colors) => colors.primary} />,
  warning: <ThemedIcon icon={TriangleAlert} size={18} color={(colors) => colors.palette.amber[500]} />,
  error: <ThemedIcon icon={TriangleAlert} size={18} color={(colors) => colors.statusDanger} />,
} satisfies Record<ToastVariant, ReactNode>;

function ToastIcon({ toast }: { toast: ToastRecord }) {
  // The toast's own icon goes before its variant's. With neither, the null is returned as it is:
  // an empty wrapper would still be set apart from the message by the card's `gap`.
  const icon = toast.icon ?? icons[toast.variant];
  return icon && <View style={styles.icon}>{icon}</View>;
}

function ToastMessage({ content }: { content: ReactNode }) {
  // React Native takes bare strings only inside a Text, while other nodes need a View. Both carry
  // the same test ID, so tests find the message either way.
  const isText = typeof content === "string";
  return isText ? (
    <Text testID="app-toast-message" style={styles.message}>
      {content}
    </Text>
  ) : (
    <View testID="app-toast-message" style={styles.shrink}>
      {content}
    </View>
  );
}

const borders = StyleSheet.create(({ colors }) => ({
  default: { borderColor: colors.border },
  info: { borderColor: colors.palette.blue[300] },
  success: { borderColor: colors.border },
  warning: { borderColor: colors.palette.amber[500] },
  error: { borderColor: colors.statusDanger },
}));

/**
 * `boundary` limits the card: in a viewport 400 wide it gets 368, in one 600 wide 480 instead of
 * 552. `flexShrink` on the message makes long text wrap beside the icon rather than run out of the
 * row.
 */
const styles = StyleSheet.create((theme) => ({
  viewport: {
    position: "absolute",
    left: theme.spacing[4],
    right: theme.spacing[4],
    alignItems: "center",
    zIndex: OVERLAY_Z.toast,
  },
  boundary: { width: "92%", maxWidth: 480, alignItems: "center" },
  card: {
    flexDirection: "row",
    alignItems: "center",
    gap: theme.spacing[2],
    maxWidth: "100%",
    paddingVertical: theme.spacing[2],
    paddingHorizontal: theme.spacing[3],
    borderRadius: theme.borderRadius["2xl"],
  },
  icon: { alignItems: "center", justifyContent: "center" },
  message: {
    flexShrink: 1,
    color: theme.colors.foreground,
    ...theme.text.body,
  },
  shrink: { flexShrink: 1 },
}));
