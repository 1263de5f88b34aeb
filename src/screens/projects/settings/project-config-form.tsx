import { useEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { toErrorMessage } from "@/base/error-message";
import { WORKTREES_DOCS_URL } from "@/navigation/product-pages";
import type { RuvakConfigRaw, RuvakConfigRevision } from "@/protocol/project-config";
import { Alert } from "@/ui/controls/alert";
import { Button } from "@/ui/controls/button";
import { ExternalLink } from "@/ui/controls/external-link";
import { useToast } from "@/ui/overlays/toast";
import { SettingsGroup, SettingsSection } from "@/ui/settings-rows/settings-section";
import { SettingsTextAreaCard } from "@/ui/settings-rows/settings-text-area";
import { applyDraftToConfig, configToDraft, METADATA_PROMPT_KEYS, type ProjectConfigDraft } from "./config-draft";
import type { DraftKeeper } from "./draft-keeper";
import { saveProjectConfig } from "./save-project-config";
import { findDoubleScriptName, validateScript } from "./script-draft";
import { ScriptsGroup } from "./scripts-group";
import { WriteFailureCallout, type WriteFailure } from "./write-failure-callout";

interface Props {
  serverId: string;
  repoRoot: string;
  baseConfig: RuvakConfigRaw;
  revision: RuvakConfigRevision | null;
  hasUncommittedWorktreeSetupChanges: boolean;
  /** Of the file as it was read: another one needs another form. */
  identity: string;
  keeper: DraftKeeper;
  onReload: () => void;
}

/** Edits a project's "ruvak.json". */
export function ProjectConfigForm({ serverId, repoRoot, baseConfig, revision, identity, keeper, ...props }: Props) {
  const { t } = useTranslation();
  const toast = useToast();
  const [base] = useState(baseConfig);
  const [draft, setDraft] = useState(() => keeper.recall(identity) ?? configToDraft(baseConfig));
  const [failure, setFailure] = useState<WriteFailure | null>(null);
  const [isSaving, setSaving] = useState(false);
  useEffect(() => keeper.keep(identity, draft), [keeper, identity, draft]);

  const change = (edit: (current: ProjectConfigDraft) => Partial<ProjectConfigDraft>) => {
    setDraft((current) => ({ ...current, ...edit(current) }));
    if (failure?.kind === "double") setFailure(null);
  };

  async function write(): Promise<WriteFailure | null> {
    const name = findDoubleScriptName(draft.scripts);
    if (name !== undefined) return { kind: "double", name };
    try {
      const config = applyDraftToConfig({ draft, base });
      const answer = await saveProjectConfig({ serverId, repoRoot, config, expectedRevision: revision });
      if (answer.ok) {
        toast.show(t("settings.project.actions.saved"), { variant: "success" });
        return null;
      }
      const { code } = answer.error;
      if (code === "stale_project_config") return { kind: "stale" };
      if (code === "project_not_found")
        return { kind: "failed", reason: t("settings.project.readFailures.missingSingleHost") };
      if (code === "invalid_project_config")
        return { kind: "failed", reason: t("settings.project.readFailures.invalidTitle") };
      return { kind: "failed" };
    } catch (error) {
      return { kind: "failed", reason: toErrorMessage(error) };
    }
  }

  async function save(): Promise<void> {
    if (isSaving || failure?.kind === "stale") return;
    setSaving(true);
    setFailure(await write());
    setSaving(false);
  }

  const docs = (
    <ExternalLink
      href={WORKTREES_DOCS_URL}
      label={t("settings.project.worktree.docs")}
      tooltip={t("settings.project.worktree.docsTooltip")}
    />
  );
  return (
    <>
      <SettingsGroup title={t("settings.project.worktree.title")} info={t("settings.project.worktree.info")}>
        <SettingsSection title={t("settings.project.worktree.setup")} trailing={docs}>
          {props.hasUncommittedWorktreeSetupChanges && (
            <Alert
              size="sm"
              variant="warning"
              title={t("settings.project.worktree.uncommittedTitle")}
              description={t("settings.project.worktree.uncommittedDescription")}
            />
          )}
          <SettingsTextAreaCard
            accessibilityLabel={t("settings.project.worktree.setupAccessibility")}
            placeholder="npm install"
            value={draft.setupText}
            editable={!isSaving}
            onChangeText={(setupText) => change(() => ({ setupText }))}
          />
        </SettingsSection>
        <SettingsSection flush title={t("settings.project.worktree.teardown")} trailing={docs}>
          <SettingsTextAreaCard
            accessibilityLabel={t("settings.project.worktree.teardownAccessibility")}
            placeholder="docker compose down"
            value={draft.teardownText}
            editable={!isSaving}
            onChangeText={(teardownText) => change(() => ({ teardownText }))}
          />
        </SettingsSection>
      </SettingsGroup>
      <ScriptsGroup
        scripts={draft.scripts}
        isLocked={isSaving}
        onChange={(edit) => change(({ scripts }) => ({ scripts: edit(scripts) }))}
      />
      <SettingsGroup title={t("settings.project.metadata.title")} info={t("settings.project.metadata.info")}>
        {METADATA_PROMPT_KEYS.map((key, index) => (
          <SettingsSection
            key={key}
            title={t(`settings.project.metadata.${key}`)}
            flush={index === METADATA_PROMPT_KEYS.length - 1}
          >
            <SettingsTextAreaCard
              accessibilityLabel={t(`settings.project.metadata.${key}`)}
              placeholder={t(`settings.project.metadata.${key}Placeholder`)}
              value={draft.metadataPrompts[key]}
              editable={!isSaving}
              onChangeText={(text) =>
                change(({ metadataPrompts }) => ({ metadataPrompts: { ...metadataPrompts, [key]: text } }))
              }
            />
          </SettingsSection>
        ))}
      </SettingsGroup>
      {failure && (
        <WriteFailureCallout
          failure={failure}
          onRetry={() => void save()}
          onReload={() => {
            setFailure(null);
            props.onReload();
          }}
        />
      )}
      <View style={styles.footer}>
        <Button
          variant="default"
          accessibilityLabel={t("settings.project.actions.save")}
          loading={isSaving}
          disabled={failure?.kind === "stale" || draft.scripts.some((script) => validateScript(script).hasErrors)}
          onPress={() => void save()}
        >
          {t(isSaving ? "settings.project.actions.saving" : "settings.project.actions.save")}
        </Button>
      </View>
    </>
  );
}

const styles = StyleSheet.create(({ spacing }) => ({
  footer: { flexDirection: "row", justifyContent: "flex-end", marginTop: spacing[4] },
}));
