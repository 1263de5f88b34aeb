/*
 * Joins the platform's order of items with a `render` that draws them. Only `isWeb` decides the
 * order; `isMobileBreakpoint` just goes to the viewport, so a narrow page still runs from the
 * oldest.
 */
import type { ReactElement } from "react";
import { isWeb } from "@/device/is-web";
import { StreamViewport } from "../viewport/stream-viewport";
import { nativeStreamStrategy, webStreamStrategy, type StreamStrategy } from "./stream-strategy";
import type { StreamViewportProps } from "./stream-viewport-props";

export interface StreamRenderStrategy extends StreamStrategy {
  render(props: StreamViewportProps): ReactElement;
}

/** How this build holds and draws a conversation. */
export function resolveStreamRenderStrategy({
  isMobileBreakpoint,
}: {
  isMobileBreakpoint: boolean;
}): StreamRenderStrategy {
  // Each call gives a new object with a new `render`.
  return {
    ...(isWeb ? webStreamStrategy : nativeStreamStrategy),
    // Another agent's conversation starts afresh.
    render: (props) => <StreamViewport key={props.agentId} isMobileBreakpoint={isMobileBreakpoint} {...props} />,
  };
}
