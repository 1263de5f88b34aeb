import type { ReactNode, RefObject } from "react";
import { View, type DimensionValue, type HostInstance, type PointerEvent, type Role } from "react-native";
import { ScrollView } from "../scroll-view";
import { StyleSheet } from "react-native-unistyles";
import { inlineDynamicStyle } from "../controls/inline-dynamic-style";
import { floatingLook } from "./floating-look";
import type { Align, Rect, Side } from "./floating-types";
import { SurfaceBackdrop } from "./surface-backdrop";
import { useAnchoredPosition } from "./use-anchored-position";

export interface AnchoredSurfaceProps {
  open: boolean;
  /** The user pressed beside the surface. */
  onClose?: () => void;
  anchorRef: RefObject<HostInstance | null>;
  /** A place in the window to use in the view's stead. */
  anchorRect?: Rect | null;
  side?: Side;
  align?: Align;
  /** The gap to the anchor; below 0 the two overlap. */
  offset?: number;
  width?: number;
  minWidth?: number;
  maxWidth?: number;
  maxHeight?: number;
  /** As wide as the window allows. */
  fullWidth?: boolean;
  /** What stays free between the surface and the window's sides. */
  horizontalPadding?: number;
  /** Scrolls what does not fit; without it the content sees to that itself. */
  scrollable?: boolean;
  /** False leaves everything beside the surface to the pointer. */
  backdrop?: boolean;
  /** A new value places the surface anew. */
  revision?: string;
  onPointerEnter?: (event: PointerEvent) => void;
  onPointerLeave?: (event: PointerEvent) => void;
  role?: Role;
  /** Names the surface for assistive technology. */
  label?: string;
  id?: string;
  testID?: string;
  children: ReactNode;
}

/**
 * A floating box beside a view or a place in the window: what menus, tooltips, pickers and hover cards stand in.
 * It belongs into an overlay that covers the window, such as Overlay.
 */
export function AnchoredSurface(props: AnchoredSurfaceProps) {
  return props.open ? <OpenSurface key={props.revision} {...props} /> : null;
}

const atMost = (limit: number | undefined, room: number | undefined): DimensionValue | undefined =>
  limit === undefined ? room : Math.min(limit, room ?? limit);

function OpenSurface({
  onClose,
  anchorRef,
  anchorRect,
  side = "bottom",
  align = "start",
  offset = 4,
  width,
  minWidth,
  maxWidth,
  maxHeight,
  fullWidth = false,
  horizontalPadding = 8,
  scrollable = false,
  backdrop = true,
  onPointerEnter,
  onPointerLeave,
  role,
  label,
  id,
  testID,
  children,
}: AnchoredSurfaceProps) {
  const { left, top, isPlaced, room, setSurface, onLayout } = useAnchoredPosition(
    { anchorRef, anchorRect, side, align, offset },
    horizontalPadding,
  );
  const frame = inlineDynamicStyle({
    left,
    top,
    opacity: isPlaced ? 1 : 0,
    width: fullWidth ? room?.width : width,
    minWidth,
    maxWidth: atMost(maxWidth, room?.width),
    maxHeight: atMost(maxHeight, room?.height),
  });
  return (
    <>
      {backdrop && <SurfaceBackdrop onPress={onClose} />}
      <View
        ref={setSurface}
        collapsable={false}
        tabIndex={-1}
        onLayout={onLayout}
        onPointerEnter={onPointerEnter}
        onPointerLeave={onPointerLeave}
        role={role}
        aria-label={label}
        id={id}
        testID={testID}
        style={[floatingLook.surface, styles.surface, frame]}
      >
        {scrollable ? <ScrollView>{children}</ScrollView> : children}
      </View>
    </>
  );
}

const styles = StyleSheet.create({
  surface: { position: "absolute", _web: { overflowY: "auto" } },
});
