import type { ReactNode } from "react";
import { Pressable, Text } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { isHttpUrl } from "@/base/http-url";
import { openExternalUrl } from "@/device/open-external-url";
import { ArrowUpRight } from "../icons";
import { Tooltip, TooltipContent, TooltipTrigger } from "../overlays/tooltip";
import { foregroundMuted, ThemedIcon } from "../themed-icon";

interface ExternalLinkProps {
  href: string;
  label: string;
  /** In the label's place on screen. */
  children?: ReactNode;
  accessibilityLabel?: string;
  tooltip?: string;
  /** Told when the address could not be opened. */
  onError?: (error: unknown) => void;
  testID?: string;
}

function logError(error: unknown): void {
  console.error("[ExternalLink]", error);
}

export function ExternalLink({
  href,
  label,
  children,
  accessibilityLabel = label,
  tooltip,
  onError = logError,
  testID,
}: ExternalLinkProps) {
  const link = (
    <Pressable
      // A browser's own ways to follow a link ask nobody.
      {...(isHttpUrl(href) && { href })}
      accessibilityRole="link"
      accessibilityLabel={accessibilityLabel}
      testID={testID}
      hitSlop={8}
      onPress={(event) => {
        // On a page it is a real link, which the browser would follow as well.
        event.preventDefault();
        openExternalUrl(href).catch(onError);
      }}
      style={styles.link}
    >
      <Text style={styles.label}>{children ?? label}</Text>
      <ThemedIcon icon={ArrowUpRight} size={12} color={foregroundMuted} />
    </Pressable>
  );
  if (!tooltip) return link;
  return (
    <Tooltip delayDuration={0} enabledOnDesktop enabledOnMobile>
      <TooltipTrigger asChild>{link}</TooltipTrigger>
      <TooltipContent side="top" align="end" offset={6}>
        {tooltip}
      </TooltipContent>
    </Tooltip>
  );
}

const styles = StyleSheet.create((theme) => ({
  link: { flexDirection: "row", alignItems: "center", gap: theme.spacing[1] },
  label: { color: theme.colors.foregroundMuted, ...theme.text.caption },
}));
