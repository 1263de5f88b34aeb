/*
 * Ties together what can be attached to a message and hands the composer the pieces to place: menu
 * items, tray, binding and overlays. Images and files come through the intake, forge items through
 * the picker or from typed addresses, and plugin resources through their own picker. Additions end
 * in `onChangeAttachments`, while a removal is first offered to the workspace binding. Taking out
 * a forge item is also told to the binding that reads the text, or a typed address would bring it
 * back.
 */
import { useRef, useState } from "react";
import type { HostInstance } from "react-native";
import type { DaemonClient } from "@/client/daemon-client";
import { getForgePresentation } from "@/git/forge/forge-presentation";
import type { ForgeSearchItem } from "@/protocol/pull-request-messages";
import type { AttachmentMetadata } from "@/session/attachment-metadata";
import { deleteAttachments } from "@/session/attachments/attachment-store";
import type { ComposerAttachment } from "@/session/composer-attachment";
import { isForgeAttachment, toggleForgeAttachmentFromPicker } from "@/session/forge-attachment";
import { togglePluginResourceAttachment } from "@/session/plugin-resource-attachment";
import { useHostFeature } from "@/session/host-features";
import { useOpenExternalUrl } from "@/ui/overlays/use-open-external-url";
import { useStableEvent } from "@/ui/use-stable-event";
import { openComposerAttachment } from "../attachments/open-composer-attachment";
import { removeComposerAttachmentAtIndex } from "../attachments/remove-composer-attachment";
import type { WorkspaceAttachmentBinding } from "../attachments/use-workspace-attachment-binding";
import type { ComposerProps } from "../composer-props";
import { AttachmentLightbox } from "../pills/attachment-lightbox";
import { usePluginAttachmentPicker } from "../plugins/use-plugin-attachment-picker";
import { AttachmentTray } from "../tray/attachment-tray";
import { useAttachmentMenuItems } from "./attachment-menu-items";
import { ComposerForgeBinding, type ForgeBindingHandle } from "./forge-binding";
import { ForgePicker } from "./forge-picker";
import { useAttachmentIntake } from "./use-attachment-intake";
import { useCheckoutForge } from "./use-checkout-forge";

interface Options extends ComposerProps {
  client: DaemonClient | null;
  isConnected: boolean;
  isSubmitting: boolean;
  /** The message is under way as it is. */
  isLocked: boolean;
  /** A program in a terminal gets text alone. */
  takesAttachments: boolean;
  workspace: WorkspaceAttachmentBinding;
  focusInput: () => void;
  /** To be called after something was attached or taken out: the button that had the focus is gone. */
  takeFocusBack: (() => void) | undefined;
  /** Something could not be attached. */
  onFailed: () => void;
}

/** What is attached to a message, and all the ways in which that changes. */
export function useComposerAttachments(options: Options) {
  const { serverId, workspaceId, cwd, client, isConnected, workspace, attachments, onChangeAttachments } = options;
  // What is shown and what can be removed. It is kept apart from `attachments`, the composer's own
  // list, so a position in one must not be used in the other.
  const { selectedAttachments } = workspace;
  const openExternalUrl = useOpenExternalUrl();
  const intake = useAttachmentIntake(options);
  // The image in the lightbox; null means that it is shut.
  const [openImage, setOpenImage] = useState<AttachmentMetadata | null>(null);
  // Both pickers are anchored to this button, so the caller has to put the returned
  // `attachButtonRef` on it.
  const attachButton = useRef<HostInstance>(null);
  // Filled by `ComposerForgeBinding` once it is mounted, and null until then, hence the optional
  // call in `markRemoved`.
  const forge = useRef<ForgeBindingHandle>(null);
  const [isPickerOpen, setPickerOpen] = useState(false);
  const [isResolvingForge, setResolvingForge] = useState(false);
  const supportsForgeSearch = useHostFeature(serverId, "forgeSearch");
  // Shared by the forge lookup, the binding and the picker, so that all three speak of the same
  // host and folder.
  const host = { client, isConnected, serverId, cwd, supportsForgeSearch };
  // The host is asked for the forge only when its words can be seen, in the picker or on an
  // attached item. Until an answer is there, the forge is told from the remote address.
  const isForgeShown = isPickerOpen || selectedAttachments.some(isForgeAttachment);
  const { remoteUrl, forge: forgeId } = useCheckoutForge({ ...host, workspaceId, isForgeShown });
  const { changeRequestContext: context, icon: forgeIcon } = getForgePresentation(forgeId);

  const markRemoved = useStableEvent((attachment: ComposerAttachment) =>
    forge.current?.markForgeAttachmentRemoved(attachment),
  );
  const open = useStableEvent((attachment: ComposerAttachment) =>
    openComposerAttachment({
      attachment,
      setLightboxMetadata: setOpenImage,
      openWorkspaceAttachment: workspace.openAttachment,
      openExternalUrl,
    }),
  );
  // The order matters: the binding hears of the removal before the list changes, so it already
  // knows when it next looks at the text. The focus is returned for either kind of attachment.
  const remove = useStableEvent((attachment: ComposerAttachment) => {
    markRemoved(attachment);
    options.takeFocusBack?.();
    // True means that the workspace has dealt with it, and the composer's own list is left alone.
    if (workspace.removeAttachment({ selectedAttachments, index: selectedAttachments.indexOf(attachment) })) return;
    onChangeAttachments((current) => {
      // Looked up again by identity in the newest list, since something may have been added or
      // taken out in the meantime. An attachment that is no longer there leaves the list as it is.
      const index = current.findIndex((other) => other === attachment);
      return index < 0 ? current : removeComposerAttachmentAtIndex({ attachments: current, index, deleteAttachments });
    });
  });
  // One choice serves both ways: an item not yet attached is added, one that is attached is taken
  // out. `markRemoved` goes along so that the second case is remembered like a removal in the
  // tray.
  const toggleForgeItem = useStableEvent((item: ForgeSearchItem) =>
    onChangeAttachments((current) =>
      toggleForgeAttachmentFromPicker({ current, item, markForgeAttachmentRemoved: markRemoved }),
    ),
  );

  const plugins = usePluginAttachmentPicker({
    serverId,
    client,
    isConnected,
    anchorRef: attachButton,
    // Toggles on the newest list as well, but without `markRemoved`, which concerns forge items
    // alone.
    onToggle: (attachment) => onChangeAttachments((current) => togglePluginResourceAttachment(current, attachment)),
    onClose: () => options.takeFocusBack?.(),
  });

  // `binding` draws nothing but has to be rendered: typed addresses are followed only while it is
  // mounted. `tray` is false when there is neither an attachment nor an upload, and one pending
  // upload is enough to show it.
  return {
    isBusy: intake.isBusy,
    isResolvingForge,
    storeImages: intake.storeImages,
    attachButtonRef: attachButton,
    menuItems: useAttachmentMenuItems({
      context,
      forgeIcon,
      onAddImages: () => void intake.addPickedImages(),
      onPasteImage: () => void intake.addClipboardImage(),
      // Only opens the list. The attaching follows through `toggleForgeItem` when an item is
      // chosen.
      onAddForgeItem: () => setPickerOpen(true),
      onAddFiles: () => void intake.addPickedFiles(),
      pluginSources: plugins.sources,
    }),
    tray: (selectedAttachments.length > 0 || intake.pendingUploads.length > 0) && (
      <AttachmentTray
        attachments={selectedAttachments}
        pendingUploads={intake.pendingUploads}
        disabled={options.isLocked}
        onOpen={open}
        onRemove={remove}
      />
    ),
    binding: (
      <ComposerForgeBinding
        {...host}
        ref={forge}
        textSource={options.textSource}
        remoteUrl={remoteUrl}
        attachments={attachments}
        setAttachments={onChangeAttachments}
        onChangeRequestDetected={options.onForgeChangeRequestDetected}
        onChangeRequestAdded={options.onForgeChangeRequestAutoAttach}
        onResolvingChange={setResolvingForge}
      />
    ),
    overlays: (
      <>
        <ForgePicker
          {...host}
          isOpen={isPickerOpen}
          onClose={() => {
            // The picker calls this after a choice as well as on dismissal, so the focus is
            // returned in both cases.
            setPickerOpen(false);
            options.takeFocusBack?.();
          }}
          anchorRef={attachButton}
          context={context}
          attachments={attachments}
          onToggle={toggleForgeItem}
        />
        {plugins.picker}
        <AttachmentLightbox
          source={openImage && { type: "attachment", metadata: openImage }}
          onClose={() => setOpenImage(null)}
        />
      </>
    ),
  };
}
