/*
 * Draws a round avatar by laying the picture over a coloured circle with a letter, so no loading
 * state has to be tracked.
 */
import { Image, Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { isHttpUrl } from "@/base/http-url";
import type { PrPaneActivity } from "../timeline";

/** The author's picture. Until it is there, and if it never comes, the first letter of the name. */
export function ActivityAvatar({ activity, size }: { activity: PrPaneActivity; size: number }) {
  const { author, avatarColor, avatarUrl } = activity;
  // Destructuring takes a whole code point, so an emoji at the start isn't split in half. An empty
  // name gives no letter.
  const [letter = ""] = author;
  return (
    <View style={[styles.avatar, { width: size, height: size, backgroundColor: avatarColor }]}>
      <Text allowFontScaling={false} style={styles.letter}>
        {letter.toUpperCase()}
      </Text>
      {avatarUrl && isHttpUrl(avatarUrl) && (
        <Image source={{ uri: avatarUrl }} style={[styles.picture, { width: size, height: size }]} />
      )}
    </View>
  );
}

/**
 * The picture is taken out of the layout and pinned to the corner, which leaves the letter centred
 * beneath it; the hidden overflow cuts it to the circle.
 */
const styles = StyleSheet.create(({ borderRadius }) => ({
  avatar: {
    flexShrink: 0,
    alignItems: "center",
    justifyContent: "center",
    overflow: "hidden",
    borderRadius: borderRadius.full,
  },
  letter: { color: "#ffffff", fontSize: 10, lineHeight: 13 },
  picture: { position: "absolute", top: 0, left: 0 },
}));
