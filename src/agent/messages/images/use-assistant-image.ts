/*
 * Follows one image from its source text to the screen. The source is resolved, read or stored as
 * an attachment if need be, and turned into an address; a reducer then tracks what the image
 * element reports about that address. Sizes and ratios learned on loading are remembered outside
 * the component, so a later showing can start with the right shape or even as loaded. Failures to
 * get an address and failures to draw it end in the same failed state.
 */
import { useLayoutEffect, useMemo, useReducer, useRef } from "react";
import { useTranslation } from "react-i18next";
import type { HostInstance } from "react-native";
import { toErrorMessage } from "@/base/error-message";
import { LRUCache } from "@/base/lru-cache";
import type { DaemonClient } from "@/client/daemon-client";
import { DaemonConnectionError } from "@/client/errors";
import { persistAttachmentFromBytes } from "@/session/attachments/attachment-store";
import { useStableEvent } from "@/ui/use-stable-event";
import {
  attachmentCache,
  createAssistantImageFileAcquisition,
  createDataImageAcquisition,
  createPreviewAcquisition,
  previewCache,
} from "./image-acquisitions";
import { createAssistantImageLifecycle, transitionAssistantImageLifecycle } from "./image-lifecycle";
import { getAssistantImageMetadata, setAssistantImageMetadata } from "./image-metadata";
import { resolveAssistantImageSource } from "./image-source";
import { resolveAssistantImageLoadDimensions, type LoadedImage } from "./load-dimensions";
import { getRenderedImageDimensions } from "./rendered-dimensions";
import { useAcquired } from "./use-acquired";

interface LoadEvent {
  nativeEvent: LoadedImage;
}

/** What the image element is given. */
export interface AssistantImageBinding {
  uri: string;
  onRef: (element: HostInstance | null) => void;
  onLoad: (event: LoadEvent) => void;
  onError: () => void;
}

/**
 * While loading, a null binding means that there is no address to give to an element yet.
 */
export type AssistantImageState =
  | { status: "failed"; message: string }
  | { status: "loading"; binding: AssistantImageBinding | null; aspectRatio: number | null }
  | { status: "loaded"; binding: AssistantImageBinding; aspectRatio: number };

/** The shapes of the images that have been seen: one that is drawn again is there at once. */
const loadedRatios = new LRUCache<string, number>(500);

export interface AssistantImageRequest {
  source: string;
  /** Tells this place in the conversation from all others that show the same file. */
  occurrenceKey: string;
  /**
   * Null makes files of the host unavailable; data URLs and web addresses do without it.
   */
  client: DaemonClient | null;
  workspaceRoot: string;
  serverId: string;
}

/**
 * Calls the listener once, when the status turns to connected from something else. If the client
 * is connected at the start, the connection must first be lost: connected, lost, connected calls
 * it at the third step.
 */
function onceReconnected(client: DaemonClient, listener: () => void): () => void {
  let wasConnected = client.isConnected;
  const unsubscribe = client.subscribeConnectionStatus(({ status }) => {
    const isConnected = status === "connected";
    if (isConnected && !wasConnected) {
      // Unsubscribing comes first, so the listener cannot be called a second time.
      unsubscribe();
      listener();
    }
    wasConnected = isConnected;
  });
  return unsubscribe;
}

/** The address at which the image can be shown, or why there is none. */
function useImageUri({ source, occurrenceKey, client, workspaceRoot, serverId }: AssistantImageRequest) {
  const { t } = useTranslation();
  const loadFailed = t("message.attachments.imagePreviewLoadFailed");
  const unavailableMessage = t("message.attachments.imagePreviewUnavailable");
  const resolution = useMemo(() => resolveAssistantImageSource({ source, workspaceRoot }), [source, workspaceRoot]);
  // The effect that holds the value depends on this object's identity. A new one in each render
  // would release and acquire the image each time.
  const acquisition = useMemo(() => {
    const port = client && {
      readFile: client.readFile,
      persist: persistAttachmentFromBytes,
      onceReconnected: (listener: () => void) => onceReconnected(client, listener),
    };
    const file = { port, resolution, serverId, occurrenceKey, unavailableMessage };
    // A base64 data URL resolves as direct, so the file acquisition would be null for it. For a
    // web address both are null.
    return createDataImageAcquisition(source) ?? createAssistantImageFileAcquisition(file);
  }, [source, resolution, client, serverId, occurrenceKey, unavailableMessage]);
  const attachment = useAcquired(attachmentCache, acquisition);
  const stored = attachment.status === "loaded" ? attachment.value : null;
  // The second step waits for the first: until an attachment is stored, its acquisition is null
  // and the state stays "waiting".
  const preview = useAcquired(
    previewCache,
    useMemo(() => stored && createPreviewAcquisition(stored), [stored]),
  );
  // Covers a blank source, a path that has no read target and a share that images may not be read
  // from.
  if (!resolution) return { uri: null, failure: loadFailed };
  // The address serves as it is, for example for https, blob or a data URL that is not in base64.
  if (!acquisition) return { uri: resolution.kind === "direct" ? resolution.uri : null, failure: null };
  const failed = [attachment, preview].find(({ status }) => status === "failed");
  // `find` does not narrow the type, so the status is tested again to reach the error.
  if (failed?.status === "failed") {
    const { error } = failed;
    // A lost connection gets the message for an unavailable image in place of the error's own
    // text.
    const isCutOff = error instanceof DaemonConnectionError;
    return {
      uri: null,
      failure: isCutOff ? unavailableMessage : error instanceof Error ? toErrorMessage(error) : loadFailed,
    };
  }
  // Null for both means that the work is still going on.
  return { uri: preview.status === "loaded" ? preview.value.url : null, failure: null };
}

/** Gets an image of an agent's message, wherever it lies, and follows it until it is on screen or has failed. */
export function useAssistantImage(request: AssistantImageRequest): AssistantImageState {
  const { t } = useTranslation();
  const { source, workspaceRoot, serverId } = request;
  const { uri, failure } = useImageUri(request);
  const [lifecycle, dispatch] = useReducer(transitionAssistantImageLifecycle, undefined, createAssistantImageLifecycle);
  const element = useRef<HostInstance>(null);

  useLayoutEffect(() => {
    if (!uri) return dispatch({ type: "preview_released" });
    const known = getAssistantImageMetadata({ source, workspaceRoot, serverId });
    // This must come before the load below, since the reducer accepts a load only for the address
    // it already holds. As both happen in a layout effect, an image seen before is loaded before
    // the screen is painted.
    dispatch({ type: "preview_created", uri, aspectRatio: known?.aspectRatio ?? null });
    const aspectRatio = loadedRatios.get(uri);
    if (aspectRatio) dispatch({ type: "image_loaded", uri, aspectRatio });
  }, [uri, source, workspaceRoot, serverId]);

  const onRef = useStableEvent((rendered: HostInstance | null) => {
    element.current = rendered;
  });
  const onError = useStableEvent(() => {
    if (!uri) return;
    // If the ratio stayed, the next showing of this address would count as loaded at once.
    loadedRatios.delete(uri);
    dispatch({ type: "failed", uri, message: t("message.attachments.imageUnavailable") });
  });
  const onLoad = useStableEvent(({ nativeEvent: { source: loaded, target } }: LoadEvent) => {
    if (!uri) return;
    const place = { source, workspaceRoot, serverId };
    const size = resolveAssistantImageLoadDimensions({
      source: loaded,
      target,
      renderedImage: element.current,
      renderedDimensions: getRenderedImageDimensions,
    });
    // A size that cannot be read from the event or the element falls back on the one remembered
    // for this place.
    const metadata = (size && setAssistantImageMetadata(place, size)) ?? getAssistantImageMetadata(place);
    // Without any size there is no ratio to lay the image out with, so a load counts as a failure.
    if (!metadata) return onError();
    loadedRatios.set(uri, metadata.aspectRatio);
    dispatch({ type: "image_loaded", uri, aspectRatio: metadata.aspectRatio });
  });

  if (failure !== null) return { status: "failed", message: failure };
  if (lifecycle.status === "failed") return lifecycle;
  // The effect runs after the render, so for one render the lifecycle may still speak of the
  // previous address. Its ratio is held back until the two agree.
  if (!uri || lifecycle.uri !== uri) return { status: "loading", binding: null, aspectRatio: null };
  // The binding is given while loading too, since the element has to exist to load the image and
  // report on it.
  return { ...lifecycle, binding: { uri, onRef, onLoad, onError } };
}
