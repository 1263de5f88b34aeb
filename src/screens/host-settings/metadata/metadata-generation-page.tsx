/*
 * Lets a person choose between automatic model selection and a preferred model for a host's
 * metadata generation. The daemon config holds no mode of its own: it follows from whether the
 * provider list has a first entry. A local choice covers the gap between a click and the config
 * that results from it, and gives way as soon as the stored entry changes. Both choosers lead into
 * one save function, which rewrites the provider list.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { StyleSheet } from "react-native-unistyles";
import { describeFailure } from "@/client/errors";
import { useDaemonConfig } from "@/host-runtime/daemon-config/use-daemon-config";
import { METADATA_DOCS_URL } from "@/navigation/product-pages";
import type { MetadataGenerationProvider } from "@/protocol/daemon-config";
import { CombinedModelSelector } from "@/providers/controls/combined-model-selector";
import { buildSelectableProviderSelectorProviders } from "@/providers/models/provider-rows";
import { useProvidersSnapshot } from "@/providers/snapshot/use-providers-snapshot";
import { LoadingSpinner } from "@/ui/controls/activity-indicator";
import { ExternalLink } from "@/ui/controls/external-link";
import { SegmentedControl } from "@/ui/controls/segmented-control";
import { useToast } from "@/ui/overlays/toast";
import { SettingsCard } from "@/ui/settings-rows/settings-card";
import { SettingsNotice } from "@/ui/settings-rows/settings-notice";
import { SettingsRow } from "@/ui/settings-rows/settings-row";
import { SettingsSection } from "@/ui/settings-rows/settings-section";
import type { HostPageProps } from "../host-page-props";

type Mode = "automatic" | "preferred";

/** Which model writes titles and the like for a host. */
export function MetadataGenerationPage({ serverId }: HostPageProps) {
  const { t } = useTranslation();
  const toast = useToast();
  const { config, isLoading, changeConfig } = useDaemonConfig(serverId);
  const snapshot = useProvidersSnapshot(serverId, { cwd: null });
  // Undefined without a config as well as with an empty list. This page shows and edits the first
  // entry alone.
  const [first] = config?.metadataGeneration.providers ?? [];
  const [isSaving, setSaving] = useState(false);
  /** What was just chosen holds until the host has something new. */
  const [chosen, setChosen] = useState<{ mode: Mode; over: string } | null>(null);
  // A string makes the entry comparable by value across renders. Undefined parts turn into null,
  // so an empty list gives [null,null].
  const stored = JSON.stringify([first?.provider, first?.model]);
  // Clearing during render is fine here, as the next pass finds null and stops.
  if (chosen && chosen.over !== stored) setChosen(null);
  // With an empty list, picking preferred stores that mode over [null,null], so the model row
  // appears although nothing is saved. Picking a model then changes the stored entry, the local
  // choice is dropped, and the mode stays preferred because a first entry now exists.
  const mode = chosen?.over === stored ? chosen.mode : first ? "preferred" : "automatic";

  // The change works on the list that changeConfig passes in, not on the one last rendered. Errors
  // end here, which is why the callers can discard the promise.
  async function save(change: (providers: MetadataGenerationProvider[]) => MetadataGenerationProvider[]) {
    setSaving(true);
    try {
      await changeConfig(({ metadataGeneration: { providers } }) => ({
        metadataGeneration: { providers: change(providers) },
      }));
    } catch (error) {
      // Dropping the local choice makes the control fall back to what the host has stored.
      setChosen(null);
      toast.error(describeFailure(t("settings.metadataGeneration.saveError"), error));
    }
    setSaving(false);
  }

  // Automatic is saved at once by emptying the whole list, later entries included. Preferred saves
  // nothing yet, because there is no model to store until one is picked.
  function chooseMode(next: Mode) {
    setChosen({ mode: next, over: stored });
    if (next === "automatic") void save(() => []);
  }
  function chooseModel(provider: string, model: string) {
    setChosen({ mode: "preferred", over: stored });
    // Replaces the first entry and keeps the others in order: from A, B, C a choice of D gives D,
    // B, C, and an empty list becomes just D. An empty model string is left out, so that entry
    // names a provider alone.
    void save((providers) => [{ provider, ...(model && { model }) }, ...providers.slice(1)]);
  }

  // A config that is already there keeps the page up during a reload; the spinner is for the first
  // load.
  if (!config && isLoading) return <LoadingSpinner size="large" style={styles.loading} />;
  // Neither a config nor a load in progress is presented as a disconnected host.
  if (!config) return <SettingsNotice>{t("workspace.terminal.hostDisconnected")}</SettingsNotice>;
  return (
    <SettingsSection
      title={t("settings.metadataGeneration.title")}
      info={t("settings.metadataGeneration.description")}
      trailing={<ExternalLink href={METADATA_DOCS_URL} label={t("settings.metadataGeneration.docs")} />}
    >
      <SettingsCard>
        <SettingsRow
          label={t("settings.metadataGeneration.selection")}
          hint={t(`settings.metadataGeneration.${mode}Hint`)}
        >
          <SegmentedControl
            size="sm"
            options={[
              { value: "automatic", label: t("settings.metadataGeneration.automatic") },
              { value: "preferred", label: t("settings.metadataGeneration.preferred") },
            ]}
            value={mode}
            onValueChange={chooseMode}
          />
        </SettingsRow>
        {mode === "preferred" && (
          <SettingsRow
            label={t("settings.metadataGeneration.model")}
            hint={t("settings.metadataGeneration.fallbackHint")}
          >
            <CombinedModelSelector
              providers={buildSelectableProviderSelectorProviders(snapshot.entries)}
              selectedProvider={first?.provider ?? ""}
              selectedModel={first?.model ?? ""}
              onSelect={chooseModel}
              isLoading={snapshot.isLoading || snapshot.isFetching}
              onOpen={() => snapshot.refetchIfStale(first?.provider)}
              onRetryProvider={(provider) => void snapshot.refresh([provider]).catch(() => {})}
              isRetryingProvider={snapshot.isRefreshing}
              disabled={isSaving}
              serverId={serverId}
              desktopPlacement="bottom-start"
              desktopMinWidth={360}
            />
          </SettingsRow>
        )}
      </SettingsCard>
    </SettingsSection>
  );
}

const styles = StyleSheet.create({ loading: { minHeight: 180, alignSelf: "center" } });
