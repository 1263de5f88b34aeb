/*
 * Opens the image library and gives the chosen images, or null when there is nothing to attach. A
 * missing permission and a failure are told to the person here, so a caller need only check for
 * null.
 */
import { useRef } from "react";
import { useTranslation } from "react-i18next";
import type { PickedImage } from "@/device/picked-files";
import { pickLibraryImages } from "@/device/pick-images";
import { showAlert } from "@/device/show-alert";
import { useStableEvent } from "@/ui/use-stable-event";

/** Has the person choose images, and says what went wrong with that. One choice at a time. */
export function useImageAttachmentPicker(): { pickImages: () => Promise<PickedImage[] | null> } {
  const { t } = useTranslation();
  // A ref, since a second call may come before the next draw and must see it.
  const isPicking = useRef(false);
  const pickImages = useStableEvent(async () => {
    if (isPicking.current) return null;
    isPicking.current = true;
    try {
      const images = await pickLibraryImages();
      // No list at all brings the permission alert; an empty one gives null quietly.
      if (!images)
        showAlert({
          title: t("imageAttachmentPicker.permissionTitle"),
          message: t("imageAttachmentPicker.permissionMessage"),
        });
      return images?.length ? images : null;
    } catch (error) {
      console.error("[ImageAttachmentPicker] Failed to pick image:", error);
      showAlert({ title: t("imageAttachmentPicker.errorTitle"), message: t("imageAttachmentPicker.failedToSelect") });
      return null;
    } finally {
      isPicking.current = false;
    }
  });
  return { pickImages };
}
