/*
 * Shows how model providers appear in the app: their icons, context meters, usage cards and model
 * lists. Invented records, built once when the module loads, go straight into the real components
 * as props. They are picked to reach the ordinary, partial, empty and failed cases side by side.
 * The app's own query client wraps the page, so components below it that run queries share the
 * app's cache.
 */
import { QueryClientProvider } from "@tanstack/react-query";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { queryClient } from "@/base/query-client";
import type { ProviderUsage } from "@/protocol/provider-usage";
import { ContextWindowMeter } from "@/providers/context-window/context-window-meter";
import { getProviderIcon } from "@/providers/icons/get-provider-icon";
import { KNOWN_PROVIDER_ICON_NAMES } from "@/providers/icons/provider-icon-names";
import { ProviderModels } from "@/providers/settings-sheet/provider-models";
import type { ProviderSettings } from "@/providers/settings-sheet/use-provider-settings";
import { ProviderUsageCard } from "@/providers/usage/provider-usage-card";
import { foreground, ThemedIcon } from "@/ui/themed-icon";

/**
 * Gives an ISO time relative to now, and a negative number lies in the past: `inHours(-2)` is two
 * hours ago. It is called while the module loads, so the times stay put across renders and grow
 * old as the page stays open.
 */
const inHours = (hours: number) => new Date(Date.now() + hours * 3_600_000).toISOString();

/**
 * The windows differ in which fields they have: a used share, a remaining share, a forecast with a
 * shortfall, and no figures at all. The balances likewise give either an amount used with its
 * limit or only what remains.
 */
const usage: ProviderUsage = {
  providerId: "claude",
  displayName: "Claude",
  status: "available",
  planLabel: "Max",
  sourceLabel: "Account",
  fetchedAt: inHours(-2),
  windows: [
    { id: "5h", label: "5 hours", usedPct: 42, resetsAt: inHours(3) },
    { id: "week", label: "Week", remainingPct: 12, resetsAt: inHours(50) },
    { id: "risk", label: "Week, the largest model", usedPct: 94, runsOutAt: inHours(5), shortfallPct: 20 },
    { id: "unknown", label: "Month" },
  ],
  balances: [
    { id: "credit", label: "Credit", used: 7.5, limit: 20, unit: "usd" },
    { id: "tokens", label: "Tokens", remaining: 12_000, unit: "tokens" },
  ],
  details: [{ id: "seat", label: "Seat", value: "mara@example.org" }],
};
/**
 * The failed case has no windows and a null plan, which leaves the error as the main thing to
 * show.
 */
const failed: ProviderUsage = {
  providerId: "cursor",
  displayName: "Cursor",
  status: "error",
  planLabel: null,
  windows: [],
  error: "The account can't be reached. Log in again on the host.",
};

/**
 * Ids come from the labels, so "Steady" becomes "steady". The long description is there to try
 * narrow widths.
 */
const settings: ProviderSettings = {
  provider: "scripted",
  title: "Scripted",
  discovered: ["Steady", "Deep", "Swift"].map((label) => ({
    provider: "scripted",
    id: label.toLowerCase(),
    label,
    description: "For work of its own kind, which takes more words than there is room for in a narrow window",
  })),
  custom: [{ id: "mine", label: "mine" }],
  fetchedAt: inHours(-1),
  isLoading: false,
  error: undefined,
  isMissing: false,
  isRefreshing: false,
  removingId: null,
  // These three resolve at once and change nothing, so the lists stay as written whatever is
  // pressed.
  refreshModels: async () => {},
  removeModel: async () => {},
  addModel: async () => {},
};

/**
 * The meters run from 10,000 to 125,000 tokens of 100,000, so the last is a quarter over its
 * limit. Null and zero maximums follow, where no share can be worked out. The last model list
 * reuses `settings` with both lists emptied and an error put over it.
 */
export default function ProvidersGallery() {
  return (
    <QueryClientProvider client={queryClient}>
      <View style={styles.page}>
        <View style={styles.icons}>
          {[...KNOWN_PROVIDER_ICON_NAMES, "unknown"].map((name) => (
            <View key={name} style={styles.icon}>
              <ThemedIcon icon={getProviderIcon(name)} size={24} color={foreground} />
              <Text numberOfLines={1} style={styles.text}>
                {name}
              </Text>
            </View>
          ))}
        </View>
        <View style={styles.row}>
          {[10, 50, 75, 95, 125].map((used) => (
            <ContextWindowMeter
              key={used}
              maxTokens={100_000}
              usedTokens={used * 1000}
              totalCostUsd={1.5}
              serverId={null}
              provider="claude"
              glyphSize={20}
            />
          ))}
          <ContextWindowMeter showPercentage maxTokens={100} usedTokens={72} serverId={null} provider={null} />
          <ContextWindowMeter
            pending
            maxTokens={null}
            usedTokens={null}
            serverId={null}
            provider={null}
            glyphSize={20}
          />
          <ContextWindowMeter pending showPercentage maxTokens={0} usedTokens={0} serverId={null} provider={null} />
        </View>
        <ProviderUsageCard usage={usage} />
        <ProviderUsageCard usage={failed} />
        <ProviderModels settings={settings} query="" />
        <ProviderModels settings={{ ...settings, discovered: [], custom: [], error: "It did not answer." }} query="" />
      </View>
    </QueryClientProvider>
  );
}

/**
 * Here the preset is spread first, so the muted color holds even if the preset brings a color.
 */
const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  page: { gap: spacing[6], maxWidth: 600 },
  icons: { flexDirection: "row", flexWrap: "wrap", gap: spacing[3] },
  icon: { width: 84, alignItems: "center", gap: spacing[1] },
  text: { ...text.caption, color: colors.foregroundMuted },
  row: { flexDirection: "row", alignItems: "center", gap: spacing[2] },
}));
