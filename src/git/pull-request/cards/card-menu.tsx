/*
 * Provides the menus behind the three dots on cards, one for a comment or review and one for a
 * thread. Both wrap a shared trigger and popup and differ in their items. Whether the trigger
 * shows is decided by the owner, who is told when the menu opens or closes and hands both values
 * through unchanged. Adding to a chat is done by the owner's callback, while copying and opening
 * on the forge happen here.
 */
import type { ComponentType, ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import {
  getDefaultMarkdownClipboardEnvironment,
  writeMarkdownToRichClipboard,
} from "@/rich-text/markdown/rich-clipboard";
import { toErrorMessage } from "@/base/error-message";
import { Copy, Ellipsis, ExternalLink, MessageSquarePlus } from "@/ui/icons";
import { DropdownMenu, DropdownMenuContent, DropdownMenuItem, DropdownMenuTrigger } from "@/ui/menu/dropdown-menu";
import { useToast } from "@/ui/overlays/toast";
import { useOpenExternalUrl } from "@/ui/overlays/use-open-external-url";
import { foreground, foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { canAddPullRequestActivityToChat } from "../context-attachments";
import type { PrPaneActivity } from "../timeline";
import type { CardActions } from "./card-actions";

interface MenuProps {
  label: string;
  /** Hidden, it still keeps its room, so that nothing moves when it shows. */
  visible: boolean;
  /**
   * Opening doesn't change the visibility in here. An owner that shows the trigger on hover has to
   * count an open menu too, or the trigger fades while its menu is still in use.
   */
  onOpenChange: (isOpen: boolean) => void;
  children: ReactNode;
}

function CardMenu({ label, visible, onOpenChange, children }: MenuProps) {
  // Hiding takes away opacity and pointer events but leaves the element mounted, so the menu's own
  // state survives it.
  return (
    <View style={[styles.slot, !visible && styles.hidden]}>
      <DropdownMenu onOpenChange={onOpenChange}>
        <DropdownMenuTrigger
          accessibilityLabel={label}
          hitSlop={8}
          style={({ hovered, open }) => [styles.trigger, (hovered || open) && styles.lit]}
        >
          {({ hovered, open }) => (
            <ThemedIcon icon={Ellipsis} size={14} color={hovered || open ? foreground : foregroundMuted} />
          )}
        </DropdownMenuTrigger>
        <DropdownMenuContent align="end" width={200}>
          {children}
        </DropdownMenuContent>
      </DropdownMenu>
    </View>
  );
}

/**
 * A plain function that returns an element, not a component, so it must not call hooks.
 */
const glyph = (icon: ComponentType<{ size: number; color: string }>) => (
  <ThemedIcon icon={icon} size={14} color={foregroundMuted} />
);

function OpenOnForgeItem({ url, brandLabel }: { url: string; brandLabel: string }) {
  const { t } = useTranslation();
  const openUrl = useOpenExternalUrl();
  return (
    <DropdownMenuItem leading={glyph(ExternalLink)} onSelect={() => openUrl(url)}>
      {t("workspace.git.pr.actions.openOn", { brand: brandLabel })}
    </DropdownMenuItem>
  );
}

/**
 * The part of the menu's props that the owner controls; the label and the items are set by the
 * menus below.
 */
type Reveal = Pick<MenuProps, "visible" | "onOpenChange">;

/** What can be done with one comment or review. */
export function ActivityKebab({
  activity,
  actions: { addToChat, brandLabel },
  ...reveal
}: Reveal & { activity: PrPaneActivity; actions: CardActions }) {
  const toast = useToast();
  const { body, url } = activity;
  // Passes on the Markdown source of the body. The write is asynchronous and nobody waits for it,
  // so a rejection has to be caught here, where it becomes a toast. Success gives no message.
  const copy = () => {
    writeMarkdownToRichClipboard(body, getDefaultMarkdownClipboardEnvironment()).catch((error: unknown) =>
      toast.error(toErrorMessage(error)),
    );
  };
  // Adding needs both a chat to add to and an item that a chat can take. Copy is left out when the
  // body is blank, as with an approval given without words. The link to the forge stays in either
  // case, so the menu is never empty.
  return (
    <CardMenu {...reveal} label="Comment actions">
      {addToChat && canAddPullRequestActivityToChat(activity) && (
        <DropdownMenuItem leading={glyph(MessageSquarePlus)} onSelect={() => addToChat(activity)}>
          Add to chat
        </DropdownMenuItem>
      )}
      {body.trim() !== "" && (
        <DropdownMenuItem leading={glyph(Copy)} onSelect={copy}>
          Copy
        </DropdownMenuItem>
      )}
      <OpenOnForgeItem url={url} brandLabel={brandLabel} />
    </CardMenu>
  );
}

/**
 * Takes a bare address instead of an activity, since a thread has no single body to copy.
 */
export function ThreadKebab({ url, brandLabel, ...reveal }: Reveal & { url: string; brandLabel: string }) {
  return (
    <CardMenu {...reveal} label="Thread actions">
      <OpenOnForgeItem url={url} brandLabel={brandLabel} />
    </CardMenu>
  );
}

/**
 * The slot has a fixed width and doesn't shrink, which is what keeps the neighbours in place while
 * the trigger is hidden.
 */
const styles = StyleSheet.create(({ borderRadius, colors }) => ({
  slot: { width: 22, flexShrink: 0, alignItems: "center" },
  hidden: { opacity: 0, pointerEvents: "none" },
  trigger: { padding: 2, borderRadius: borderRadius.base },
  lit: { backgroundColor: colors.surface2 },
}));
