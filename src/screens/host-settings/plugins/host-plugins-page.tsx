/*
 * Lets the user manage a host's plugins: switch them all on or off, install from a source, act on
 * a single plugin and open its logs. The page first checks the connection and host support, then
 * hands the shared management state down to the section that draws everything. Each change is
 * packed as a run function and given to manage, which turns the returned text into success
 * feedback, or a rejection into an error, and then refreshes the list. While one change is under
 * way, the shared isPending flag disables the controls that would start another.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { toErrorMessage } from "@/base/error-message";
import { confirmDialog } from "@/device/confirm-dialog";
import { useDaemonConfig } from "@/host-runtime/daemon-config/use-daemon-config";
import { useHostRuntimeIsConnected } from "@/host-runtime/use-host-runtime";
import { PLUGIN_SOURCES_DOCS_URL } from "@/navigation/product-pages";
import { pluginRegistry } from "@/plugins/registry/plugin-registry";
import { useInstalledPlugins } from "@/plugins/registry/use-installed-plugins";
import type { PluginListItem } from "@/protocol/plugin-records";
import { useHostFeature } from "@/session/host-features";
import { requireClient } from "@/session/require-client";
import { Alert } from "@/ui/controls/alert";
import { Button } from "@/ui/controls/button";
import { ExternalLink } from "@/ui/controls/external-link";
import { Field } from "@/ui/controls/field";
import { FormTextInput } from "@/ui/controls/form-text-input";
import { SettingsCard } from "@/ui/settings-rows/settings-card";
import { SettingsSection } from "@/ui/settings-rows/settings-section";
import { SettingsSwitch } from "@/ui/settings-rows/settings-switch";
import type { HostPageProps } from "../host-page-props";
import { PluginLogsSheet } from "./plugin-logs-sheet";
import { PluginRow } from "./plugin-row";
import { usePluginManagement, type PluginRowAction } from "./use-plugin-management";

/** The plugins of a host: what runs, what is wrong with the others, and where more come from. */
export function HostPluginsPage({ serverId }: HostPageProps) {
  // All hooks run before the two early returns below, because React needs the same hooks in the
  // same order on each render.
  const { t } = useTranslation();
  // Both flags together enable the plugin list query, so a host that is offline or lacks the
  // feature is not asked for its plugins.
  const isConnected = useHostRuntimeIsConnected(serverId);
  const isSupported = useHostFeature(serverId, "pluginManagement");
  // What was typed, and how the last change went, outlast a line that is cut.
  const management = usePluginManagement(serverId, isConnected && isSupported);
  // Held here and not in the form, since the early returns below unmount the form and would drop
  // its state.
  const [source, setSource] = useState("");
  // The connection is checked before the feature, so an offline host is reported as offline and
  // not as one that needs an update.
  if (!isConnected) {
    return (
      <Alert
        variant="warning"
        title={t("settings.plugins.states.offlineTitle")}
        description={t("settings.plugins.states.offlineDescription")}
      />
    );
  }
  if (!isSupported) return <Alert variant="warning" title={t("settings.plugins.states.updateTitle")} />;
  return <ManagedPlugins serverId={serverId} management={management} source={source} setSource={setSource} />;
}

interface SourceProps {
  source: string;
  setSource: (source: string) => void;
}

interface ManagedPluginsProps extends SourceProps {
  serverId: string;
  management: ReturnType<typeof usePluginManagement>;
}

/**
 * Turns each user action into a manage call and spreads the outcome over the form, the feedback
 * alert and the rows. The two feature flags are separate from plugin management itself, so a host
 * can list plugins yet lack source installation or logs.
 */
function ManagedPlugins({ serverId, management, source, setSource }: ManagedPluginsProps) {
  const { t } = useTranslation();
  const canInstall = useHostFeature(serverId, "pluginSourceInstallation");
  const hasLogs = useHostFeature(serverId, "pluginLogs");
  const { config, patchConfig } = useDaemonConfig(serverId);
  const { list, manage, isPending, pending, feedback } = management;
  // Id of the plugin whose logs are shown, or null for none. It lives below the connection check,
  // so losing the connection also closes the sheet.
  const [openLogs, setOpenLogs] = useState<string | null>(null);
  // Looks the client up when an action runs, not when the page renders. Its callers are async run
  // functions, so a throw here becomes a rejection and ends up as error feedback.
  const askHost = () => requireClient(serverId, "Plugin host is offline");

  // The switch shows config.pluginsEnabled and keeps no copy of its own, so it moves once the
  // config reports the new value. While no config is loaded it reads as off.
  const switchAll = (pluginsEnabled: boolean) =>
    manage({
      action: "global",
      async run() {
        await patchConfig({ pluginsEnabled });
        // The text is chosen by the requested value: false gives the key
        // settings.plugins.feedback.globalDisabled.
        return t(`settings.plugins.feedback.${pluginsEnabled ? "globalEnabled" : "globalDisabled"}`);
      },
    });
  // The pluginId passed along is what lets the list mark the right row as busy; the global switch
  // and the install form send none.
  const act = (action: PluginRowAction, { id }: PluginListItem) =>
    manage({
      action,
      pluginId: id,
      async run() {
        // Only removal asks first. The question is part of run, so the change counts as pending
        // while the dialog is open and the other controls stay disabled. Declining is not an
        // error: it returns the "kept" text without calling the host.
        if (action !== "remove") await askHost().managePlugin(action, id);
        else if (await confirmRemoval(id)) await askHost().removePlugin(id);
        else return t("settings.plugins.feedback.kept", { id });
        return t(`settings.plugins.feedback.${action}`, { id });
      },
    });
  const confirmRemoval = (id: string) =>
    confirmDialog({
      title: t("settings.plugins.removeConfirmTitle", { id }),
      message: t("settings.plugins.removeConfirmMessage"),
      confirmLabel: t("settings.plugins.actions.remove"),
      cancelLabel: t("common.actions.cancel"),
      destructive: true,
    });
  // Takes a callback so that the form can clear itself after a successful install without knowing
  // how the install is done.
  const install = (wanted: string, onInstalled: () => void) =>
    manage({
      action: "install",
      async run() {
        const { id } = await askHost().installPluginSource({ source: wanted });
        // Reached only if the host accepted the source. On failure the line above throws, the
        // callback is skipped and the typed source stays for another try.
        onInstalled();
        return t("settings.plugins.feedback.installed", { id });
      },
    });

  // The list area shows one of three things, tested in this order: loading, error with a retry
  // button, or the rows. Feedback on the last change stands apart from it, so a list that fails to
  // load does not hide how the change went.
  return (
    <>
      <SettingsSection title={t("settings.plugins.title")}>
        <View style={styles.section}>
          <Alert
            size="sm"
            variant="warning"
            title={t("settings.plugins.trustedTitle")}
            description={t("settings.plugins.trustedDescription")}
          />
          <SettingsCard>
            <SettingsSwitch
              label={t("settings.plugins.globalTitle")}
              hint={t("settings.plugins.globalHint")}
              value={config?.pluginsEnabled === true}
              onValueChange={switchAll}
              disabled={isPending}
            />
          </SettingsCard>
          {canInstall ? (
            <InstallForm
              source={source}
              setSource={setSource}
              isPending={isPending}
              isInstalling={pending?.action === "install"}
              onInstall={install}
            />
          ) : (
            <Alert size="sm" variant="warning" title={t("settings.plugins.states.sourceUpdateTitle")} />
          )}
          {feedback && (
            <Alert size="sm" variant={feedback.kind} title={feedback.message} testID="plugin-management-feedback" />
          )}
          {list.isLoading ? (
            <Alert size="sm" title={t("settings.plugins.states.loading")} />
          ) : list.error ? (
            <Alert
              size="sm"
              variant="error"
              title={t("settings.plugins.states.errorTitle")}
              description={toErrorMessage(list.error)}
            >
              <Button variant="outline" size="sm" onPress={() => void list.refetch()}>
                {t("settings.plugins.states.retry")}
              </Button>
            </Alert>
          ) : (
            <PluginList
              serverId={serverId}
              plugins={list.data ?? []}
              isPending={isPending}
              pending={pending}
              onAction={act}
              onOpenLogs={hasLogs ? setOpenLogs : undefined}
            />
          )}
        </View>
      </SettingsSection>
      {openLogs !== null && (
        <PluginLogsSheet serverId={serverId} pluginId={openLogs} onClose={() => setOpenLogs(null)} />
      )}
    </>
  );
}

interface PluginListProps {
  serverId: string;
  plugins: readonly PluginListItem[];
  isPending: boolean;
  /**
   * Undefined when nothing is under way. The action is a plain string here, since it may also be
   * "install" or "global", which no row handles.
   */
  pending: { action: string; pluginId?: string } | undefined;
  onAction: (action: PluginRowAction, plugin: PluginListItem) => void;
  /**
   * Undefined on hosts without the log feature, which makes the rows leave out their logs entry.
   */
  onOpenLogs: ((pluginId: string) => void) | undefined;
}

/**
 * Takes pending out of the props and passes the rest on to each row unchanged. A row gets a
 * pendingAction only if pending.pluginId equals its own id. That is why the cast to
 * PluginRowAction holds: "install" and "global" carry no pluginId and match no row.
 */
function PluginList({ serverId, plugins, pending, ...row }: PluginListProps) {
  "use no memo"; // Why a plugin does not run in the app is asked for anew whenever one starts or stops there.
  const { t } = useTranslation();
  useInstalledPlugins();
  return (
    <SettingsCard>
      {plugins.length === 0 && <Text style={styles.empty}>{t("settings.plugins.states.empty")}</Text>}
      {plugins.map((plugin) => (
        <PluginRow
          {...row}
          key={plugin.id}
          plugin={plugin}
          serverId={serverId}
          clientError={pluginRegistry.getEvaluationError(serverId, plugin.id)}
          pendingAction={pending?.pluginId === plugin.id ? (pending.action as PluginRowAction) : undefined}
        />
      ))}
    </SettingsCard>
  );
}

interface InstallFormProps extends SourceProps {
  isPending: boolean;
  isInstalling: boolean;
  onInstall: (source: string, onInstalled: () => void) => void;
}

/**
 * The text lives in the parent, while the input gets it only as initialValue. Clearing the form
 * therefore takes two steps: emptying the parent's text and changing resetKey.
 */
function InstallForm({ source, setSource, isPending, isInstalling, onInstall }: InstallFormProps) {
  const { t } = useTranslation();
  const [resetKey, setResetKey] = useState(0);
  // Surrounding spaces are dropped for the check and for the install, but not in the field: "  a/b
  // " is sent as "a/b", and spaces alone count as empty.
  const wanted = source.trim();
  // Pressing the keyboard's submit key does not go through the button, so the input's submit
  // handler tests this value as well.
  const canInstall = wanted !== "" && !isPending;
  const install = () =>
    onInstall(wanted, () => {
      setSource("");
      // The number itself has no meaning; it only has to differ from the last one, as in 0 to 1
      // after the first install.
      setResetKey((key) => key + 1);
    });
  return (
    <SettingsCard>
      <View style={styles.form}>
        <Field
          label={t("settings.plugins.sourceLabel")}
          trailing={
            <ExternalLink
              href={PLUGIN_SOURCES_DOCS_URL}
              label={t("settings.plugins.docs")}
              testID="plugin-source-docs-link"
            />
          }
        >
          <FormTextInput
            initialValue={source}
            resetKey={resetKey}
            onChangeText={setSource}
            placeholder={t("settings.plugins.sourcePlaceholder")}
            autoCapitalize="none"
            autoCorrect={false}
            editable={!isPending}
            onSubmitEditing={() => canInstall && install()}
          />
        </Field>
        <Button disabled={!canInstall} onPress={install}>
          {t(isInstalling ? "settings.plugins.installing" : "settings.plugins.install")}
        </Button>
      </View>
    </SettingsCard>
  );
}

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  section: { gap: spacing[3] },
  form: { gap: spacing[3], padding: spacing[4] },
  empty: { padding: spacing[4], textAlign: "center", color: colors.foregroundMuted, ...text.body },
}));
