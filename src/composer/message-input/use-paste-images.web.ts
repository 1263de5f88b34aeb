import { useEffect, type RefObject } from "react";
import type { PickedImage } from "@/device/picked-files";
import type { EditingTextInputHandle } from "@/ui/text-input/editing-text-input-props";
import { useStableEvent } from "@/ui/use-stable-event";
import { collectImageFilesFromClipboardData } from "./clipboard-images";

interface Options {
  field: RefObject<EditingTextInputHandle | null>;
  /** Otherwise the field alone sees to what is pasted. */
  enabled: boolean;
  onPasteImages: ((images: PickedImage[]) => void) | undefined;
}

/** Takes images out of what is pasted. Text that comes with them stays behind: it only names them. */
export function usePasteImages({ field, enabled, onPasteImages }: Options): void {
  const paste = useStableEvent((event: Event) => {
    if (!enabled || !onPasteImages) return;
    const images = collectImageFilesFromClipboardData((event as ClipboardEvent).clipboardData);
    if (images.length === 0) return;
    event.preventDefault();
    onPasteImages(images);
  });
  useEffect(() => {
    const element = field.current?.getNativeRef?.();
    element?.addEventListener("paste", paste);
    return () => element?.removeEventListener("paste", paste);
  }, [field, paste]);
}
