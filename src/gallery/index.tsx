import { Link } from "expo-router";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";

/** A page is a file beside this one with the same name. */
const pages = [
  "agent-controls",
  "controls",
  "overlays",
  "combobox",
  "diffs",
  "downloads",
  "files",
  "git",
  "hosts",
  "large-diff",
  "long-conversation",
  "rich-text",
  "markdown",
  "messages",
  "providers",
  "requests",
  "speech",
  "start-up",
  "tool-calls",
  "turns",
  "window",
];

export default function GalleryIndex() {
  return (
    <View style={styles.list}>
      {pages.map((page) => (
        <Link key={page} href={`/${page}` as never} asChild>
          <Text style={styles.link}>{page}</Text>
        </Link>
      ))}
    </View>
  );
}

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  list: { gap: spacing[3] },
  link: { color: colors.link, ...text.lead },
}));
