import { useRef } from "react";
import { useTranslation } from "react-i18next";
import type { PickedImage } from "@/device/picked-files";
import { pickLibraryImages } from "@/device/pick-images";
import { useToast } from "@/ui/overlays/toast";
import { useStableEvent } from "@/ui/use-stable-event";

/** Has the person choose images, and says what went wrong with that. One choice at a time. */
export function useImageAttachmentPicker(): { pickImages: () => Promise<PickedImage[] | null> } {
  const { t } = useTranslation();
  const toast = useToast();
  const isPicking = useRef(false);
  const pickImages = useStableEvent(async () => {
    if (isPicking.current) return null;
    isPicking.current = true;
    try {
      const images = await pickLibraryImages();
      if (!images) toast.error(t("imageAttachmentPicker.permissionMessage"));
      return images?.length ? images : null;
    } catch (error) {
      console.error("[ImageAttachmentPicker] Failed to pick image:", error);
      toast.error(t("imageAttachmentPicker.failedToSelect"));
      return null;
    } finally {
      isPicking.current = false;
    }
  });
  return { pickImages };
}
