/*
 * Small pieces that cards are put together from: the rendered text, the button for adding to a
 * chat, alone or as a footer, and a comment count. They keep no state of their own and get what
 * they show or call through props.
 */
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { MarkdownRenderer } from "@/rich-text/markdown/markdown-renderer";
import { Button } from "@/ui/controls/button";
import { MessageSquare, MessageSquarePlus } from "@/ui/icons";
import { useOpenExternalUrl } from "@/ui/overlays/use-open-external-url";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { useStableEvent } from "@/ui/use-stable-event";

/** The whole text of a comment or review. */
export function ActivityBody({ text }: { text: string }) {
  const openUrl = useOpenExternalUrl();
  // The text is drawn anew for another function.
  const follow = useStableEvent((href: string) => {
    openUrl(href);
    return false;
  });
  // This check has to stay below the hooks: React needs the same hooks in the same order at each
  // render, and a text may become blank later.
  if (!text.trim()) return null;
  return (
    <View style={styles.body}>
      <MarkdownRenderer text={text} compact onLinkPress={follow} />
    </View>
  );
}

/**
 * Has no spacing of its own, so it fits into a row of other buttons as well as into the footer
 * below.
 */
export function AddToChatButton({ onPress }: { onPress: () => void }) {
  return (
    <Button variant="ghost" size="xs" leftIcon={MessageSquarePlus} onPress={onPress}>
      Add to chat
    </Button>
  );
}

/** Below what it adds. */
export function AddToChatFooter({ onPress }: { onPress: () => void }) {
  return (
    <View style={styles.footer}>
      <AddToChatButton onPress={onPress} />
    </View>
  );
}

/** How much is folded away. */
export function CommentCount({ count }: { count: number }) {
  // Ignores pointer events, so a press on the number reaches whatever lies beneath it.
  return (
    <View style={styles.count}>
      <ThemedIcon icon={MessageSquare} size={11} color={foregroundMuted} />
      <Text style={styles.number}>{count}</Text>
    </View>
  );
}

/**
 * Digits of equal width keep the count from changing its size when, say, 11 becomes 12.
 */
const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  body: { paddingHorizontal: spacing[3], paddingTop: spacing[1], paddingBottom: spacing[2] },
  footer: { flexDirection: "row", paddingHorizontal: spacing[1], paddingBottom: spacing[1] },
  count: { flexShrink: 0, flexDirection: "row", alignItems: "center", gap: 3, pointerEvents: "none" },
  number: { color: colors.foregroundMuted, fontVariant: ["tabular-nums"], ...text.caption },
}));
