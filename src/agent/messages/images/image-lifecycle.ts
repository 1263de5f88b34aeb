/** How far the image element has come with one address. */
export type AssistantImageLifecycle =
  | { status: "loading"; uri: string | null; aspectRatio: number | null }
  | { status: "loaded"; uri: string; aspectRatio: number }
  | { status: "failed"; message: string };

export type AssistantImageEvent =
  | { type: "image_loaded"; uri: string; aspectRatio: number }
  | { type: "failed"; uri: string; message: string }
  | { type: "preview_created"; uri: string; aspectRatio: number | null }
  | { type: "preview_released" };

/**
 * One shared object, so a release in the waiting state leaves the state identical.
 */
const waiting: AssistantImageLifecycle = { status: "loading", uri: null, aspectRatio: null };

export function createAssistantImageLifecycle(): AssistantImageLifecycle {
  return waiting;
}

/** What an element says of an address that is shown no longer changes nothing. */
export function transitionAssistantImageLifecycle(
  state: AssistantImageLifecycle,
  event: AssistantImageEvent,
): AssistantImageLifecycle {
  // This comes first because the event has no address, and the lines below read one. It also leads
  // out of a failure.
  if (event.type === "preview_released") return waiting;
  // A failed state keeps no address, so later reports from the element cannot revive it; only a
  // new preview or a release can.
  const isShown = state.status !== "failed" && state.uri === event.uri;
  const { uri } = event;
  switch (event.type) {
    case "image_loaded":
      // A second load of the same address keeps the first ratio.
      return isShown && state.status === "loading" ? { status: "loaded", uri, aspectRatio: event.aspectRatio } : state;
    case "failed":
      return isShown ? { status: "failed", message: event.message } : state;
    case "preview_created": {
      // A loaded image does not fall back to loading when its preview is announced again. While it
      // is loading, a ratio that changes from null to 1.5 is taken over.
      if (isShown && (state.status === "loaded" || state.aspectRatio === event.aspectRatio)) return state;
      return { status: "loading", uri, aspectRatio: event.aspectRatio };
    }
  }
}
