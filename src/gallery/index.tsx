/*
 * Lists the gallery's pages as links, one for each name in a fixed array.
 */
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { PageLink } from "./_layout";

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

/**
 * The name serves as key, path and label at once: "git" leads to /git. It therefore has to be
 * unique and must match the route exactly.
 */
export default function GalleryIndex() {
  return (
    <View style={styles.list}>
      {pages.map((page) => (
        <PageLink key={page} path={`/${page}`} style={styles.link}>
          {page}
        </PageLink>
      ))}
    </View>
  );
}

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  list: { gap: spacing[3] },
  link: { color: colors.link, ...text.lead },
}));
