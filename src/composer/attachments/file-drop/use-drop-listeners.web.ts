import { useEffect, type RefObject } from "react";
import type { HostInstance } from "react-native";
import type { DesktopDrag } from "@/device/desktop-bridge";
import { getDesktopWindow } from "@/device/desktop-window";
import { droppedItemsToImages, type DroppedFileItem } from "@/device/dropped-files";
import { persistImages } from "@/session/attachments/persist-images";
import { parseWorkspaceFileDragPayload, WORKSPACE_FILE_DRAG_MIME } from "@/session/workspace-file-drag";
import { domElement } from "@/ui/dom-element";
import type { DropZone } from "./drop-zone";

/** Hands over what was dropped. Pictures come a moment later, once they are stored: all of them or, if one fails, none. */
async function drop(zone: DropZone, items: DroppedFileItem[]): Promise<void> {
  const { sink } = zone;
  if (!sink || items.length === 0) return;
  sink.onGenericFiles?.(items);
  const images = droppedItemsToImages(items);
  if (images.length === 0) return;
  try {
    const storing = persistImages(images);
    sink.onStoring?.(storing);
    sink.onFiles(await storing);
  } catch (error) {
    console.error("[useDropListeners] Failed to persist dropped files:", error);
  }
}

const setDragging = (zone: DropZone, isDragging: boolean) => zone.state.setState({ isDragging });

/** For shells that keep the page from hearing of drags. They tell of the whole window, whatever lies under the pointer. */
async function listenToDesktop(zone: DropZone): Promise<(() => unknown) | undefined> {
  return getDesktopWindow()?.onDragDropEvent?.(({ payload }: { payload: DesktopDrag }) => {
    setDragging(zone, payload.type === "enter" || payload.type === "over");
    if (payload.type !== "drop") return;
    void drop(
      zone,
      (payload.paths ?? []).map((path) => ({ kind: "desktop-path", path })),
    );
  });
}

function listenToElement(zone: DropZone, element: HTMLElement): () => void {
  const listeners = new AbortController();
  /**
   * The element that the pointer entered last: the drag is over only when that one is left. Counting would go wrong,
   * since an element that is drawn anew under the pointer is gone before it can be left.
   */
  let entered: EventTarget | null = null;
  const takes = ({ dataTransfer }: DragEvent): boolean => {
    const types = dataTransfer?.types ?? [];
    const isOurs = types.includes(WORKSPACE_FILE_DRAG_MIME) && zone.sink?.onWorkspaceFile !== undefined;
    return zone.sink !== undefined && (types.includes("Files") || isOurs);
  };
  const on = (type: "dragenter" | "dragover" | "dragleave" | "drop", listener: (event: DragEvent) => void) =>
    element.addEventListener(
      type,
      (event) => {
        // Else the browser would leave the app to show the file.
        event.preventDefault();
        event.stopPropagation();
        listener(event);
      },
      { signal: listeners.signal },
    );
  on("dragenter", (event) => {
    entered = event.target;
    if (takes(event)) setDragging(zone, true);
  });
  on("dragover", (event) => {
    if (event.dataTransfer) event.dataTransfer.dropEffect = takes(event) ? "copy" : "none";
  });
  on("dragleave", ({ target }) => {
    if (target === entered) setDragging(zone, false);
  });
  on("drop", ({ dataTransfer }) => {
    setDragging(zone, false);
    const payload = parseWorkspaceFileDragPayload(dataTransfer?.getData(WORKSPACE_FILE_DRAG_MIME) ?? "");
    if (payload) zone.sink?.onWorkspaceFile?.(payload);
    void drop(
      zone,
      [...(dataTransfer?.files ?? [])].map((file) => ({ kind: "web-file", file })),
    );
  });
  return () => listeners.abort();
}

/** Gives back what ends it. */
function listenForDrops(zone: DropZone, element: HTMLElement): () => void {
  let isOver = false;
  const stopping = listenToDesktop(zone)
    .catch((error: unknown) => console.warn("[useDropListeners] Failed to listen for desktop drag-drop:", error))
    .then((stop) => stop ?? (isOver ? undefined : listenToElement(zone, element)));
  return () => {
    isOver = true;
    setDragging(zone, false);
    stopping
      .then((stop) => stop?.())
      .catch((error: unknown) =>
        console.warn("[useDropListeners] Failed to remove desktop drag-drop listener:", error),
      );
  };
}

/** Gives the zone what is dropped into the view, or anywhere into the window where only the desktop shell hears of it. */
export function useDropListeners(zone: DropZone, view: RefObject<HostInstance | null>, isListening: boolean): void {
  useEffect(() => {
    const element = domElement(view.current);
    if (element && isListening) return listenForDrops(zone, element);
  }, [zone, view, isListening]);
}
