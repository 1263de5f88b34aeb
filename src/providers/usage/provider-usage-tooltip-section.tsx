import type { ReactNode } from "react";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { ProviderUsageCard } from "./provider-usage-card";
import { providerUsageCopy } from "./provider-usage-copy";
import { matchProvider } from "./usage-figures";
import type { ProviderUsageView } from "./use-provider-usage";

interface Props {
  view: ProviderUsageView;
  activeProviderId: string | null | undefined;
}

/** The plan of one provider, at the end of a tooltip. Nothing for a provider of which the host reports none. */
export function ProviderUsageTooltipSection({ view, activeProviderId }: Props) {
  if (view.kind === "loading") return divided(<Text style={styles.loading}>{providerUsageCopy.tooltipLoading}</Text>);
  if (view.kind === "error") return divided(<Text style={styles.error}>{view.message}</Text>);
  const usage = matchProvider(view.payload.providers, activeProviderId);
  return usage ? divided(<ProviderUsageCard compact usage={usage} />) : null;
}

const divided = (content: ReactNode) => (
  <>
    <View style={styles.divider} />
    {content}
  </>
);

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  /** From one edge of the bubble to the other. */
  divider: {
    height: 1,
    marginVertical: spacing[1.5],
    marginHorizontal: -spacing[2],
    backgroundColor: colors.borderAccent,
  },
  loading: { ...text.caption, color: colors.foregroundMuted },
  error: { ...text.caption, color: colors.statusDanger },
}));
