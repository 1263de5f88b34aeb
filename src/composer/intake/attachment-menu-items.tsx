/*
 * Builds the entries of the attachment menu in a fixed order. Each one pairs an id, a translated
 * label and a drawn icon with a callback from the options, so choosing an entry runs the caller's
 * code and nothing is attached here. What plugins offer goes between the forge's entry and the one
 * for files.
 */
import type { ComponentType } from "react";
import { useTranslation } from "react-i18next";
import { isNative } from "@/device/platform";
import { ForgeBrandIcon } from "@/git/forge/forge-brand-icon";
import { resolvePluginIcon } from "@/plugins/icons/plugin-icon";
import { ClipboardPaste, Image, Paperclip } from "@/ui/icons";
import { ICON_SIZE } from "@/ui/theme/scales";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import type { AttachmentMenuItem } from "../message-input/attachment-menu";

interface Options {
  /** Chooses the words for what the forge calls its change requests. */
  context: "mr" | undefined;
  /** For `ForgeBrandIcon`. */
  forgeIcon: string;
  onAddImages: () => void;
  onPasteImage: () => void;
  onAddForgeItem: () => void;
  onAddFiles: () => void;
  /** What plugins have to offer. */
  pluginSources: readonly { id: string; label: string; icon: string; onSelect: () => void }[];
}

/**
 * Turns an icon component into an element of one size and colour. A plugin names its icon with a
 * string, which has to go through `resolvePluginIcon` before it can be drawn this way.
 */
const icon = (drawing: ComponentType<{ size: number; color: string }>) => (
  <ThemedIcon icon={drawing} size={ICON_SIZE.md} color={foregroundMuted} />
);

/** The ways to attach something. A page takes images as they are pasted, a phone's field does not. */
export function useAttachmentMenuItems(options: Options): AttachmentMenuItem[] {
  const { t } = useTranslation();
  // Made on every platform, but listed and given its `onSelect` only on a native one; elsewhere an
  // empty array is spread and leaves no gap.
  const paste = { id: "paste-image", label: t("composer.attachments.pasteImage"), icon: icon(ClipboardPaste) };
  return [
    { id: "image", label: t("composer.attachments.addImage"), icon: icon(Image), onSelect: options.onAddImages },
    ...(isNative ? [{ ...paste, onSelect: options.onPasteImage }] : []),
    {
      id: "github",
      label: t("composer.attachments.addIssueOrPr", { context: options.context }),
      icon: <ForgeBrandIcon iconKind={options.forgeIcon} size={ICON_SIZE.md} colorMapping={foregroundMuted} />,
      onSelect: options.onAddForgeItem,
    },
    ...options.pluginSources.map((source) => ({ ...source, icon: icon(resolvePluginIcon(source.icon)) })),
    { id: "file", label: t("composer.attachments.addFile"), icon: icon(Paperclip), onSelect: options.onAddFiles },
  ];
}
