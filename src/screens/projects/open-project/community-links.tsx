/*
 * Shows a row of links to the project's pages, built from a fixed table. Each is a button with a
 * real address, so the browser treats it as a link, but a press is taken over and goes through the
 * app's own way of opening external pages.
 */
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { COMMUNITY_CHAT_URL, SOURCE_URL, SPONSOR_URL } from "@/navigation/product-pages";
import { DiscordIcon, GitHubIcon } from "@/ui/brand-icons";
import { Button, type ButtonIcon } from "@/ui/controls/button";
import { Heart } from "@/ui/icons";
import { useOpenExternalUrl } from "@/ui/overlays/use-open-external-url";

interface CommunityLink {
  label: string;
  icon: ButtonIcon;
  url: string;
}

/**
 * Labels serve as React keys, so they must differ. The brand icons are wrapped to fix their size
 * at 14 and take their color from the button.
 */
const links: readonly CommunityLink[] = [
  { label: "Star", icon: (color: string) => <GitHubIcon size={14} color={color} />, url: SOURCE_URL },
  { label: "Sponsor", icon: Heart, url: SPONSOR_URL },
  { label: "Community", icon: (color: string) => <DiscordIcon size={14} color={color} />, url: COMMUNITY_CHAT_URL },
];

/** Where the people around the app are to be found. */
export function CommunityLinks() {
  const openExternalUrl = useOpenExternalUrl();
  return (
    <View style={styles.row}>
      {links.map(({ label, icon, url }) => (
        <Button
          key={label}
          // A page presses no link without an address when Enter is pressed.
          {...{ href: url }}
          size="sm"
          variant="ghost"
          accessibilityRole="link"
          leftIcon={icon}
          style={styles.link}
          onPress={(event) => {
            // Without this the browser would follow the href as well, and the address would be
            // opened twice.
            event.preventDefault();
            openExternalUrl(url);
          }}
        >
          {label}
        </Button>
      ))}
    </View>
  );
}

const styles = StyleSheet.create(({ spacing }) => ({
  row: { flexDirection: "row", flexWrap: "wrap", justifyContent: "center", gap: spacing[1] },
  link: { minHeight: { xs: 44, md: 32 } },
}));
