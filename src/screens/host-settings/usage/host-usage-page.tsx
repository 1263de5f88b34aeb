/*
 * Shows the usage of a host's providers under a title with a refresh button. The hook's view
 * decides both what the button says and which body is drawn: a notice, an error or the cards. The
 * button and the retry inside the error call the same function, and its outcome comes back through
 * the view.
 */
import { ProviderUsageCard } from "@/providers/usage/provider-usage-card";
import { providerUsageCopy } from "@/providers/usage/provider-usage-copy";
import { useProviderUsage, type ProviderUsageView } from "@/providers/usage/use-provider-usage";
import { Alert } from "@/ui/controls/alert";
import { Button } from "@/ui/controls/button";
import { RefreshCcw } from "@/ui/icons";
import { SettingsCard } from "@/ui/settings-rows/settings-card";
import { SettingsNotice } from "@/ui/settings-rows/settings-notice";
import { SettingsSection } from "@/ui/settings-rows/settings-section";
import type { HostPageProps } from "../host-page-props";

/** What is left of the person's plans with the providers of a host. */
export function HostUsagePage({ serverId }: HostPageProps) {
  const { view, refresh } = useProviderUsage(serverId);
  // The view tells of a request that has failed.
  const ask = () => void refresh().catch(() => {});
  // A refresh of usage that is already there counts as busy too, but only for the button. The body
  // does not look at isRefreshing, so the cards stay in place while new numbers are on their way.
  const isBusy = view.kind === "loading" || (view.kind === "ready" && view.isRefreshing);
  return (
    <SettingsSection
      title={providerUsageCopy.title}
      trailing={
        <Button
          size="sm"
          variant="ghost"
          leftIcon={RefreshCcw}
          loading={isBusy}
          accessibilityLabel={providerUsageCopy.refresh}
          onPress={ask}
        >
          {isBusy ? providerUsageCopy.refreshing : providerUsageCopy.refresh}
        </Button>
      }
    >
      <ProviderUsageBody view={view} onRefresh={ask} />
    </SettingsSection>
  );
}

/**
 * Draws exactly one body for each kind of view. There is no default, so a further kind would need
 * a case of its own to show anything.
 */
function ProviderUsageBody({ view, onRefresh }: { view: ProviderUsageView; onRefresh: () => void }) {
  switch (view.kind) {
    case "loading":
      return <SettingsNotice>{providerUsageCopy.loading}</SettingsNotice>;
    case "error":
      return (
        <Alert size="sm" variant="error" title={providerUsageCopy.errorTitle} description={view.message}>
          <Button size="sm" variant="outline" onPress={onRefresh}>
            {providerUsageCopy.retry}
          </Button>
        </Alert>
      );
    case "ready": {
      const { providers } = view.payload;
      // A successful answer may name no providers; the notice then stands in for an empty card.
      if (providers.length === 0) return <SettingsNotice>{providerUsageCopy.empty}</SettingsNotice>;
      return (
        <SettingsCard>
          {providers.map((usage) => (
            <ProviderUsageCard key={usage.providerId} usage={usage} />
          ))}
        </SettingsCard>
      );
    }
  }
}
