/*
 * Shows the providers of a connected host and, below them, a catalogue to add more from. Both
 * parts read the same provider snapshot and write through changeConfig, each sending a patch with
 * just the part that changes. The list part switches, removes and opens providers; the catalogue
 * part adds one and then refreshes the snapshot for it. Failed changes are reported in a toast,
 * and the busy marker is cleared either way.
 */
import { useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { describeFailure } from "@/client/errors";
import { confirmDialog } from "@/device/confirm-dialog";
import { useDaemonConfig } from "@/host-runtime/daemon-config/use-daemon-config";
import { useHostRuntimeIsConnected } from "@/host-runtime/use-host-runtime";
import type { AcpProviderCatalogEntry } from "@/providers/catalog/acp-provider-catalog";
import { filterSelectableModels } from "@/providers/definitions/find-model";
import { useProviderSettingsStore } from "@/providers/settings-sheet/provider-settings-store";
import { useProvidersSnapshot } from "@/providers/snapshot/use-providers-snapshot";
import { useHostFeature } from "@/session/host-features";
import { Alert } from "@/ui/controls/alert";
import { Button } from "@/ui/controls/button";
import { useToast } from "@/ui/overlays/toast";
import { SettingsCard } from "@/ui/settings-rows/settings-card";
import { SettingsNotice } from "@/ui/settings-rows/settings-notice";
import { SettingsSection } from "@/ui/settings-rows/settings-section";
import { useStableEvent } from "@/ui/use-stable-event";
import type { HostPageProps } from "../host-page-props";
import { buildAcpProviderConfigPatch } from "./build-provider-patch";
import { ProviderCatalogList } from "./provider-catalog-list";
import { ProviderRow } from "./provider-row";

/** What the agents of a host run on: which of them are ready, and what else there is. */
export function HostProvidersPage({ serverId }: HostPageProps) {
  const { t } = useTranslation();
  const isConnected = useHostRuntimeIsConnected(serverId);
  return (
    <>
      <SettingsSection title={t("settings.providers.title")}>
        {isConnected ? (
          <ProvidersSection serverId={serverId} />
        ) : (
          <SettingsNotice>{t("settings.providers.unavailable")}</SettingsNotice>
        )}
      </SettingsSection>
      {isConnected && (
        <SettingsSection title={t("settings.providers.addProvider")}>
          <Catalog serverId={serverId} />
        </SettingsSection>
      )}
    </>
  );
}

/**
 * Owns the busy markers and the handlers for all rows. The handlers take the provider id as an
 * argument, so one stable function serves each row.
 */
function ProvidersSection({ serverId }: { serverId: string }) {
  const { t } = useTranslation();
  const toast = useToast();
  const { entries, isLoading, error, supportsSnapshot, refetchIfStale } = useProvidersSnapshot(serverId, { cwd: null });
  const { changeConfig } = useDaemonConfig(serverId);
  const canRemove = useHostFeature(serverId, "providerRemoval");
  // Holds one id, so it marks the provider switched last. If A is switched and then B, A's finish
  // finds "B" here and leaves it alone.
  const [toggledId, setToggledId] = useState<string | null>(null);
  const [removedId, setRemovedId] = useState<string | null>(null);
  // A ref and not state, because it must block a second removal at once, before React has rendered
  // again.
  const isRemoving = useRef(false);

  // Reads the store through getState, so this section does not re-render when the sheet's state
  // changes.
  const open = useStableEvent((provider: string) => useProviderSettingsStore.getState().open({ serverId, provider }));
  const toggle = useStableEvent(async (id: string, enabled: boolean) => {
    setToggledId(id);
    try {
      // The patch names only this provider and its enabled flag.
      await changeConfig(() => ({ providers: { [id]: { enabled } } }));
    } catch (reason) {
      toast.error(describeFailure(t("settings.providers.updateErrorTitle"), reason));
    }
    // Another provider may have been switched meanwhile.
    setToggledId((current) => (current === id ? null : current));
  });
  // The row counts as being removed from before the question until the end, so its marker is also
  // shown while the dialog is open.
  const remove = useStableEvent(async (id: string, name: string) => {
    if (isRemoving.current) return;
    isRemoving.current = true;
    setRemovedId(id);
    try {
      const isSure = await confirmDialog({
        title: t("settings.providers.remove.confirmTitle", { name }),
        message: t("settings.providers.remove.confirmMessage"),
        confirmLabel: t("settings.providers.remove.confirm"),
        cancelLabel: t("common.actions.cancel"),
        destructive: true,
      });
      // A declined question skips the change and falls through to the cleanup below, without a
      // toast.
      if (isSure) await changeConfig(() => ({ removeProviders: [id] }));
    } catch (reason) {
      toast.error(describeFailure(t("settings.providers.remove.errorTitle"), reason));
    }
    // Reached after success, refusal and failure alike, since the catch above does not rethrow.
    // Leaving it out would block further removals until the section is mounted anew.
    isRemoving.current = false;
    setRemovedId(null);
  });

  if (isLoading) return <SettingsNotice>{t("settings.providers.loading")}</SettingsNotice>;
  // The error takes over only if there are no entries at all; otherwise the list stays in view.
  // Retry is offered just where the snapshot is supported.
  if (!entries && error !== null) {
    return (
      <Alert size="sm" variant="error" title={error}>
        {supportsSnapshot && (
          <Button size="sm" variant="outline" onPress={() => refetchIfStale()}>
            {t("common.actions.retry")}
          </Button>
        )}
      </Alert>
    );
  }
  // Covers both a missing and an empty list, so no empty card is drawn.
  if (!entries?.length) return null;
  // Missing values get defaults: the label falls back to the provider id, the model count to 0 and
  // the error to an empty text. Removal needs both the host feature and a provider whose source is
  // "custom".
  return (
    <SettingsCard>
      {entries.map(({ provider, label = provider, status, enabled, source, models, error: reason = "" }) => (
        <ProviderRow
          key={provider}
          serverId={serverId}
          id={provider}
          label={label}
          status={status}
          enabled={enabled}
          modelCount={filterSelectableModels(models)?.length ?? 0}
          error={reason}
          canRemove={canRemove && source === "custom"}
          isToggling={provider === toggledId}
          isRemoving={provider === removedId}
          onPress={open}
          onToggleEnabled={toggle}
          onRemove={remove}
        />
      ))}
    </SettingsCard>
  );
}

/**
 * Adds one catalogue entry at a time. The id in addedId both blocks another addition and tells the
 * list which entry is being installed.
 */
function Catalog({ serverId }: { serverId: string }) {
  const { t } = useTranslation();
  const toast = useToast();
  const { refresh } = useProvidersSnapshot(serverId, { cwd: null });
  const { changeConfig } = useDaemonConfig(serverId);
  const [addedId, setAddedId] = useState<string | null>(null);

  async function add(entry: AcpProviderCatalogEntry) {
    // An entry picked while another is being added is ignored, not queued.
    if (addedId !== null) return;
    setAddedId(entry.id);
    try {
      await changeConfig(() => buildAcpProviderConfigPatch(entry));
      // Must follow the config change, since the host knows the new provider only from then on. If
      // the change fails, this step is skipped, and an error from either step ends in the same
      // toast.
      await refresh([entry.id]);
    } catch (reason) {
      toast.error(describeFailure(t("settings.providers.addErrorTitle"), reason));
    }
    setAddedId(null);
  }
  return (
    <ProviderCatalogList serverId={serverId} installingProviderId={addedId} onInstall={(entry) => void add(entry)} />
  );
}
