/*
 * Draws a pull request's number with an icon and opens its page when pressed. One hint feeds the
 * whole badge: the url goes into the link's props, the forge picks the wording of the spoken
 * label, and the state picks the icon. Under a mouse the icon turns into the external link sign
 * and the number lights up.
 */
import { useTranslation } from "react-i18next";
import { Pressable, Text } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { getForgePresentation } from "@/git/forge/forge-presentation";
import { PullRequestStateIcon } from "@/ui/badges/pull-request-state-icon";
import { ExternalLink } from "@/ui/icons";
import { useExternalLink } from "@/ui/overlays/use-external-link";
import { foreground, ThemedIcon } from "@/ui/themed-icon";
import type { SidebarPrHint } from "./meta-row-items";
import { rowStyles } from "./row-styles";

/** Leads to a pull request on its forge. */
export function PrBadge({ hint, showsState = false }: { hint: SidebarPrHint; showsState?: boolean }) {
  const { t } = useTranslation();
  const { state, number, forge, url } = hint;
  const context = getForgePresentation(forge).changeRequestContext;
  // Starts with a space because the number and this word are drawn with nothing between them: 12
  // becomes "12", a space and the translated state. An open request, or a caller that doesn't ask
  // for the state, gets the bare number.
  const word = showsState && state !== "open" ? ` ${t(`workspace.git.pr.states.${state}`)}` : "";
  // The link's props are spread first, so the label, the hit area and the style given after them
  // win over equal keys.
  return (
    <Pressable
      {...useExternalLink(url)}
      accessibilityLabel={t("workspace.git.pr.accessibility.pullRequest", { number, context })}
      hitSlop={below}
      dataSet={lowInRow}
      style={({ pressed }) => [styles.link, rowStyles.onTop, pressed && styles.pressed]}
    >
      {({ hovered = false }: { hovered?: boolean }) => (
        <>
          {hovered ? (
            <ThemedIcon icon={ExternalLink} size={12} color={foreground} />
          ) : (
            <PullRequestStateIcon state={state} size={12} />
          )}
          <Text numberOfLines={1} style={[styles.text, hovered && styles.lit]}>
            {number}
            {word}
          </Text>
        </>
      )}
    </Pressable>
  );
}

/** A finger's room: above it lies the middle of the row, which opens the workspace. */
const below = { left: 4, right: 4, bottom: 8 };
/** The same in a page. */
const lowInRow = { lowInRow: "true" };

/**
 * With no shrinking, the badge stays whole while its neighbours in a narrow line give up room.
 */
const styles = StyleSheet.create(({ colors, text }) => ({
  link: { flexDirection: "row", alignItems: "center", flexShrink: 0, gap: 3 },
  pressed: { opacity: 0.82 },
  text: { color: colors.foregroundMuted, ...text.caption },
  lit: { color: colors.foreground },
}));
