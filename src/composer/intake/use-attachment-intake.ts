/*
 * Brings images and files into the message from the picker, the clipboard and drops. Images are
 * stored one by one and then attached; files are uploaded as a batch and attached when the upload
 * returns. Both ways are counted while they run, and `isBusy` joins the two counts. Attachments
 * are changed through updater functions, so what finishes late is added to the list as it is by
 * then.
 */
import { useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { toErrorMessage } from "@/base/error-message";
import type { DaemonClient } from "@/client/daemon-client";
import { readClipboardImage } from "@/device/clipboard-image";
import { droppedItemsToSelectedFiles } from "@/device/dropped-files";
import { pickFiles } from "@/device/pick-files";
import type { PickedImage, SelectedFile } from "@/device/picked-files";
import type { AttachmentMetadata } from "@/session/attachment-metadata";
import { persistImages } from "@/session/attachments/persist-images";
import { appendWorkspaceFileAttachment } from "@/session/workspace-file-attachment";
import { resolveWorkspaceFileDrop } from "@/session/workspace-file-drag";
import { useToast } from "@/ui/overlays/toast";
import { useStableEvent } from "@/ui/use-stable-event";
import { useFileDrop } from "../attachments/file-drop/use-file-drop";
import { uploadFileAttachments } from "../attachments/upload-file-attachments";
import { useImageAttachmentPicker } from "../attachments/use-image-attachment-picker";
import type { ComposerProps } from "../composer-props";

/** A file on its way to the host. */
export interface PendingUpload {
  id: number;
  file: SelectedFile;
}

interface Options extends Pick<ComposerProps, "serverId" | "workspaceId" | "onChangeAttachments"> {
  client: DaemonClient | null;
  isConnected: boolean;
  /** A message is under way, and nothing can be added to it. */
  isSubmitting: boolean;
  /** Otherwise nothing can be dropped either. */
  takesAttachments: boolean;
  focusInput: () => void;
  /** Something was chosen, or nothing after all. */
  takeFocusBack: (() => void) | undefined;
  /** Something could not be attached: the message is not what it was meant to be. */
  onFailed: () => void;
}

/**
 * How images and files come into a message: chosen, pasted or dropped. Images stay on this device until the message goes,
 * files are brought to the host at once. The message waits for those that are on their way.
 */
export function useAttachmentIntake(options: Options) {
  const { client, isConnected, onChangeAttachments } = options;
  const { t } = useTranslation();
  const toast = useToast();
  const { pickImages } = useImageAttachmentPicker();
  const [pendingUploads, setPendingUploads] = useState<readonly PendingUpload[]>([]);
  // A count and not a flag, since storings can overlap: with two under way it goes 0, 1, 2, 1, 0,
  // and the first to finish does not end the waiting for the second.
  const [storingCount, setStoringCount] = useState(0);
  const nextId = useRef(0);

  // Also serves as `onFiles` of the drop, whose images arrive as metadata and need no storing
  // here.
  const addImages = useStableEvent((images: readonly AttachmentMetadata[]) => {
    if (images.length === 0) return;
    const added = images.map((metadata) => ({ kind: "image" as const, metadata }));
    onChangeAttachments((current) => [...current, ...added]);
  });

  /** One that cannot be stored costs the others nothing. */
  const storeImages = useStableEvent(async (images: readonly PickedImage[]): Promise<void> => {
    setStoringCount((count) => count + 1);
    // Each image gets a call of its own, so a rejection concerns that image alone. `allSettled`
    // does not reject, which lets the code go on to lower the count again. If the second of three
    // fails, the other two are attached.
    const results = await Promise.allSettled(images.map((image) => persistImages([image])));
    // Attached before the count goes down; the other way round the message could look ready while
    // its images were still missing.
    addImages(results.flatMap((result) => (result.status === "fulfilled" ? result.value : [])));
    // However many fail, the first one is logged and one toast is shown.
    const failure = results.find((result) => result.status === "rejected");
    if (failure) {
      console.warn("[Composer] Failed to store an image", failure.reason);
      options.onFailed();
      toast.error(t("composer.errors.pasteImageFailed"));
    }
    setStoringCount((count) => count - 1);
  });

  // Only watches over the storing of dropped images, which are attached through `onFiles`. The
  // `catch` turns a rejection into a toast, so the count is lowered in that case too.
  const waitForDropped = useStableEvent(async (images: Promise<unknown>) => {
    setStoringCount((count) => count + 1);
    await images.catch(() => {
      options.onFailed();
      toast.error(t("composer.errors.pasteImageFailed"));
    });
    setStoringCount((count) => count - 1);
  });

  const addPickedImages = useStableEvent(async () => {
    const picked = await pickImages();
    // The focus goes back once the picker is done, before the storing, and also when nothing was
    // picked.
    options.takeFocusBack?.();
    if (picked) await storeImages(picked);
  });

  const addClipboardImage = useStableEvent(async () => {
    // The `catch` is for the reading. `storeImages` reports an image that cannot be stored by
    // itself, so that does not lead to a second toast.
    try {
      const image = await readClipboardImage();
      if (image) await storeImages([image]);
      else toast.error(t("composer.errors.noClipboardImage"));
    } catch (error) {
      console.warn("[Composer] Failed to read an image from the clipboard", error);
      toast.error(t("composer.errors.pasteImageFailed"));
    }
  });

  const uploadFiles = useStableEvent(async (files: readonly SelectedFile[]): Promise<void> => {
    if (files.length === 0) return;
    // `addPickedFiles` has asked this before, but the connection may go while its picker is open,
    // and dropped files come here directly.
    if (!client || !isConnected) return toast.error(t("common.errors.daemonClientDisconnected"));
    const { serverId } = options;
    // The ids come from a ref, so they go on counting across renders. The same file chosen twice
    // gets two of them, such as 0 and 1.
    const batch = files.map((file) => ({ id: nextId.current++, file }));
    setPendingUploads((pending) => [...pending, ...batch]);
    try {
      // The batch stands or falls as one: if this rejects, none of its files is attached. Each
      // uploaded file is marked with the id of the host that it was sent to.
      const uploaded = await uploadFileAttachments({ client, files });
      onChangeAttachments((current) => [...current, ...uploaded.map((file) => ({ ...file, serverId }))]);
    } catch (error) {
      options.onFailed();
      toast.error(toErrorMessage(error));
    }
    // Reached after success and failure alike. It compares the entries themselves, so a batch that
    // is still on its way keeps its own.
    setPendingUploads((pending) => pending.filter((upload) => !batch.includes(upload)));
  });

  const addPickedFiles = useStableEvent(async () => {
    // Asked before the picker opens, so that nobody chooses files that cannot be sent.
    if (!client || !isConnected) return toast.error(t("common.errors.daemonClientDisconnected"));
    try {
      const files = await pickFiles();
      options.takeFocusBack?.();
      if (files) await uploadFiles(files);
    } catch (error) {
      toast.error(toErrorMessage(error));
    }
  });

  // Besides making the message wait, this turns off dropping until everything under way is done.
  const isBusy = pendingUploads.length > 0 || storingCount > 0;
  useFileDrop(
    {
      onFiles: addImages,
      onStoring: (images) => void waitForDropped(images),
      onGenericFiles: (items) => void uploadFiles(droppedItemsToSelectedFiles(items)),
      onWorkspaceFile(payload) {
        const { serverId, workspaceId } = options;
        // Without a workspace there is nothing to resolve the file against. An unresolved drop is
        // passed over silently, and the field gets the focus only when a file was found.
        const file = workspaceId && resolveWorkspaceFileDrop({ payload, serverId, workspaceId });
        if (!file) return;
        onChangeAttachments((current) => appendWorkspaceFileAttachment(current, file));
        options.focusInput();
      },
    },
    { disabled: isBusy || options.isSubmitting || !options.takesAttachments },
  );

  return { pendingUploads, isBusy, storeImages, addPickedImages, addClipboardImage, addPickedFiles };
}
