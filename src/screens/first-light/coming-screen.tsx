/*
 * Fills a whole screen with a short notice and a link to the open-project route, below the space
 * kept for the title bar.
 */
import { Link } from "expo-router";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { TitlebarSpace } from "@/chrome/window/titlebar-space";
import { buildOpenProjectRoute } from "@/navigation/app-routes";

/** Holds the place of a screen that is not built yet. */
export function ComingScreen() {
  // With asChild the link hands its navigation to the Text inside it and adds no element of its
  // own.
  return (
    <View style={styles.screen}>
      <TitlebarSpace />
      <View style={styles.content}>
        <Text role="heading" style={styles.title}>
          This part of Ruvak is not built yet
        </Text>
        <Link href={buildOpenProjectRoute()} asChild>
          <Text style={styles.link}>Go to your workspaces</Text>
        </Link>
      </View>
    </View>
  );
}

/**
 * The content takes the height left under the title bar space, so it is centred in that rest.
 */
const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  screen: { flex: 1, backgroundColor: colors.surface0 },
  content: { flex: 1, alignItems: "center", justifyContent: "center", gap: spacing[3], padding: spacing[6] },
  title: { color: colors.foreground, ...text.heading, textAlign: "center" },
  link: { color: colors.link, ...text.body },
}));
