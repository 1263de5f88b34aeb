/*
 * Renders a separator and a pressable row that leads to the checks of a pull request on its forge.
 * The checks are tallied once per render, and the tally feeds two outputs: the pills on screen and
 * the label for screen readers. Both walk the same list of presentations, so they agree in order.
 * While hovered, the forge's icon gives way to a link icon and the title lights up.
 */
import { useTranslation } from "react-i18next";
import { Pressable, Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { CheckPresentationSummaryPill } from "@/git/checks/summary-pill";
import { ForgeBrandIcon } from "@/git/forge/forge-brand-icon";
import { getForgePresentation } from "@/git/forge/forge-presentation";
import { buildForgeChecksUrl } from "@/protocol/forge-links";
import {
  COUNTED_CHECK_PRESENTATIONS,
  countCheckPresentations,
  type ClassifiedCheck,
} from "@/replica/checkout/check-presentation";
import { ExternalLink } from "@/ui/icons";
import { useExternalLink } from "@/ui/overlays/use-external-link";
import { foreground, foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import type { SidebarPrHint } from "../rows/meta-row-items";

/** How many checks of a pull request went how; leads to them. */
export function ChecksSummary({ hint, checks }: { hint: SidebarPrHint; checks: readonly ClassifiedCheck[] }) {
  const { t } = useTranslation();
  // Where no address for the checks can be built from these two, the press falls back to the
  // hint's plain `url`.
  const { forge, url } = hint;
  const counts = countCheckPresentations(checks);
  const title = t("workspace.git.pr.sections.checks");
  // Presentations with a count of zero are left out of the spoken label, while the pills are
  // handed zeros too. With success at 3, failure at 1 and the rest at 0, two phrases follow the
  // title.
  const spoken = COUNTED_CHECK_PRESENTATIONS.filter((presentation) => counts[presentation] > 0).map((presentation) =>
    t(`sidebar.workspace.checks.${countLabels[presentation]}`, { count: counts[presentation] }),
  );
  return (
    <>
      <View style={styles.separator} />
      <Pressable
        {...useExternalLink(buildForgeChecksUrl(forge, url) ?? url)}
        accessibilityLabel={[title, ...spoken].join(", ")}
        style={styles.row}
      >
        {({ hovered = false }: { hovered?: boolean }) => (
          <>
            {hovered ? (
              <ThemedIcon icon={ExternalLink} size={12} color={foreground} />
            ) : (
              <ForgeBrandIcon iconKind={getForgePresentation(forge).icon} size={12} colorMapping={foregroundMuted} />
            )}
            <Text style={[styles.title, hovered && styles.lit]}>{title}</Text>
            <View style={styles.pills}>
              {COUNTED_CHECK_PRESENTATIONS.map((presentation) => (
                <CheckPresentationSummaryPill
                  key={presentation}
                  presentation={presentation}
                  count={counts[presentation]}
                />
              ))}
            </View>
          </>
        )}
      </Pressable>
    </>
  );
}

/**
 * The last part of each translation key: `failure` is spoken through
 * `sidebar.workspace.checks.failed`. A newly counted presentation needs an entry here as well.
 */
const countLabels = {
  success: "passed",
  failure: "failed",
  warning: "warning",
  actionRequired: "actionRequired",
  manual: "manual",
  pending: "pending",
} as const;

/**
 * The separator's negative side margins undo the card's padding of `spacing[3]`, so the line runs
 * from edge to edge. In `row`, negative margin and padding cancel out: the content stays aligned
 * with the lines above, while the hover background reaches further out.
 */
const styles = StyleSheet.create(({ borderRadius, colors, spacing, text }) => ({
  separator: { height: 1, marginHorizontal: -spacing[3], marginTop: spacing[0.5], backgroundColor: colors.border },
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: spacing[1.5],
    minHeight: 28,
    marginHorizontal: -spacing[1.5],
    marginBottom: -spacing[1.5],
    paddingHorizontal: spacing[1.5],
    borderRadius: borderRadius.md,
    _web: { _hover: { backgroundColor: colors.surface2 } },
  },
  title: { color: colors.foregroundMuted, ...text.caption },
  lit: { color: colors.foreground },
  pills: { flexDirection: "row", alignItems: "center", gap: spacing[2], marginLeft: "auto" },
}));
