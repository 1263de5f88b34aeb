/*
 * Connects the label manager's sheet to a model that holds the chosen host, the search and the
 * draft. Saved hosts and their label states flow into the model while the sheet is visible; its
 * snapshot comes back through `useSyncExternalStore` and decides what is drawn. A `draft` turns
 * header, body and footer from the list into the edit view. Input goes straight to the model's
 * methods, whose progress and failure return as `pending` and `error`.
 */
import { useEffect, useMemo, useState, useSyncExternalStore } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { HostFilter } from "@/chrome/host-filter";
import { confirmDialog } from "@/device/confirm-dialog";
import { nameHost } from "@/host-runtime/hosts/host-names";
import { useHosts } from "@/host-runtime/use-hosts";
import { workspaceLabelKey } from "@/protocol/workspace-labels";
import { useWorkspaceLabels } from "@/replica/directory/workspace-labels/use-workspace-labels";
import {
  createWorkspaceLabelManagerModel,
  type WorkspaceLabelManagerHost,
} from "@/replica/directory/workspace-labels/workspace-label-manager-model";
import { workspaceLabels } from "@/replica/directory/workspace-labels/workspace-labels-controller";
import { Button } from "@/ui/controls/button";
import { AdaptiveModalSheet } from "@/ui/sheets/adaptive-modal-sheet";
import { WorkspaceLabelEditView } from "./workspace-label-edit-view";
import { WorkspaceLabelManagerRow } from "./workspace-label-manager-row";

/**
 * Joins the saved hosts with what the label store knows of them. The saved list decides which
 * hosts appear and in what order; one without a state in the store counts as offline with no
 * labels. `label` follows the spread, so the name set here wins.
 */
function useManagerHosts(): WorkspaceLabelManagerHost[] {
  const hosts = useHosts();
  const states = useWorkspaceLabels((state) => state.hosts);
  // The result is a dependency of the effect that calls `syncHosts`. A new array on every render
  // would run that effect every time.
  return useMemo(
    () =>
      hosts.map(({ serverId }) => ({
        ...(states.get(serverId) ?? { serverId, labels: [], status: "offline" as const, error: null }),
        label: nameHost(hosts, serverId),
      })),
    [hosts, states],
  );
}

/** Renames, recolours and deletes the labels of one host at a time. */
export function WorkspaceLabelManagerModal({ visible, onClose }: { visible: boolean; onClose: () => void }) {
  const { t } = useTranslation();
  // The lazy initialiser keeps one model for as long as the modal is mounted. A new one per render
  // would lose the draft and the search, and React would subscribe again each time.
  const [model] = useState(() => createWorkspaceLabelManagerModel(workspaceLabels));
  // Both functions are passed bare, so they must work without `this`. The snapshot has to stay the
  // same object until something changes, or React would keep rendering.
  const { serverId, draft, query, error, pending, host, labels, editing, dirty } = useSyncExternalStore(
    model.subscribe,
    model.snapshot,
  );
  // The plain list is for `HostFilter`, which appears from two hosts on; the joined list below is
  // for the model.
  const savedHosts = useHosts();
  const hosts = useManagerHosts();
  // Runs again when hosts or their labels change while the sheet is open, so the model follows a
  // host that goes offline. Hiding the sheet resets the model instead, since the component itself
  // may stay mounted.
  useEffect(() => {
    if (visible) model.syncHosts(hosts);
    else model.reset();
  }, [model, visible, hosts]);

  // A missing host locks the controls too, because `undefined` is not `"online"`. The list stays
  // readable while it is locked.
  const disabled = pending || host?.status !== "online";
  function deleteLabel() {
    if (!editing) return;
    // The model gets the question rather than an answer: it supplies the count for the message and
    // receives what the dialog returns. The title names `editing`, not the draft, whose name
    // changes with the typing.
    void model.delete((count) =>
      confirmDialog({
        title: t("workspaceLabels.manage.deleteTitle", { name: editing.name }),
        message: t("workspaceLabels.manage.deleteMessage", { count }),
        confirmLabel: t("workspaceLabels.manage.delete"),
        cancelLabel: t("common.actions.cancel"),
        destructive: true,
      }),
    );
  }
  // Without a draft there is no footer. Saving also waits for `dirty`, while deleting needs no
  // change first.
  const footer = draft && (
    <View style={styles.footer}>
      <Button variant="outline" disabled={disabled} testID="workspace-label-manager-delete" onPress={deleteLabel}>
        {t("workspaceLabels.manage.delete")}
      </Button>
      <Button
        variant="default"
        disabled={disabled || !dirty}
        loading={pending}
        testID="workspace-label-manager-save"
        style={styles.save}
        onPress={() => void model.save()}
      >
        {t("workspaceLabels.manage.save")}
      </Button>
    </View>
  );
  // The model's own error comes first. The host's error is held back during an edit and shows in
  // the list: with `error` null and a host error set, the edit view shows nothing, and going back
  // brings the message up.
  const failure = error ?? (draft && editing ? null : host?.error);
  // The header has no search field while a draft exists. When the field returns, `query` as its
  // initial value restores what was typed, in step with the list that the model still filters.
  return (
    <AdaptiveModalSheet
      visible={visible}
      onClose={onClose}
      header={
        draft
          ? { title: t("workspaceLabels.manage.edit"), back: { onPress: model.cancelEdit } }
          : {
              title: t("workspaceLabels.manage.title"),
              search: {
                onChange: model.setQuery,
                placeholder: t("workspaceLabels.manage.search"),
                initialValue: query,
                resetKey: visible,
                testID: "workspace-label-manager-search",
              },
            }
      }
      footer={footer}
      sizeContentToCurrentSnapPoint
      testID="workspace-label-manager"
    >
      <View style={styles.body}>
        {draft && editing ? (
          <WorkspaceLabelEditView
            name={draft.draftName}
            color={draft.color}
            disabled={disabled}
            onChangeName={model.setDraftName}
            onChangeColor={model.setDraftColor}
            onSubmit={() => void model.save()}
          />
        ) : (
          <>
            {savedHosts.length > 1 && (
              <HostFilter
                hosts={savedHosts}
                selectedHost={serverId}
                onSelectHost={(id) => model.selectHost(id)}
                includeAllHost={false}
                triggerTestID="workspace-label-manager-host"
                hostOptionTestID={(id) => `workspace-label-manager-host-${id}`}
              />
            )}
            <View style={styles.labels}>
              {labels.map((label) => (
                <WorkspaceLabelManagerRow
                  key={workspaceLabelKey(label.name)}
                  label={label}
                  disabled={disabled}
                  onEdit={model.edit}
                />
              ))}
              {labels.length === 0 && <Text style={styles.note}>{t("workspaceLabels.manage.empty")}</Text>}
            </View>
            {host?.status === "offline" && <Text style={styles.note}>{t("workspaceLabels.manage.offline")}</Text>}
            {host?.status === "unsupported" && (
              <Text style={styles.note}>{t("workspaceLabels.manage.updateHost")}</Text>
            )}
          </>
        )}
        {failure && (
          <Text role="alert" testID="workspace-label-manager-error" style={styles.error}>
            {failure}
          </Text>
        )}
      </View>
    </AdaptiveModalSheet>
  );
}

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  body: { gap: spacing[4] },
  labels: { gap: spacing[1] },
  note: { color: colors.foregroundMuted, ...text.body },
  error: { color: colors.statusDanger, ...text.caption },
  footer: { flex: 1, flexDirection: "row", justifyContent: "space-between", gap: spacing[3] },
  save: { minWidth: 112 },
}));
