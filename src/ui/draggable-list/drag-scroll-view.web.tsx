import type { ComponentProps } from "react";
import { ScrollView } from "../scroll-view";

/** Scrolls what holds draggable lists. In a page a drag finds by itself what to scroll. */
export function DragScrollView(props: ComponentProps<typeof ScrollView>) {
  return <ScrollView {...props} />;
}
