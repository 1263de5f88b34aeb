/*
 * Lets somebody edit a project's config as a draft and writes it back to the host. Draft,
 * underlying file and contested fields sit together in one state, which is copied to a map outside
 * the component so that a later mount can go on from it. A new revision arriving through the props
 * is worked in during render, except while a save is running. Saving lays the draft over the
 * config it started from, sends the revision that belongs to it, and begins again from the answer.
 */
import { dequal } from "dequal";
import { useEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { toErrorMessage } from "@/base/error-message";
import { WORKTREES_DOCS_URL } from "@/navigation/product-pages";
import { Alert } from "@/ui/controls/alert";
import { Button } from "@/ui/controls/button";
import { ExternalLink } from "@/ui/controls/external-link";
import { useToast } from "@/ui/overlays/toast";
import { OtherVersionNotice } from "@/ui/settings-rows/other-version-notice";
import { SettingsGroup, SettingsSection } from "@/ui/settings-rows/settings-section";
import { SettingsTextAreaCard } from "@/ui/settings-rows/settings-text-area";
import { applyDraftToConfig, configToDraft, METADATA_PROMPT_KEYS, type ProjectConfigDraft } from "./config-draft";
import {
  followConfigFile,
  openConfigFile,
  takeFromFile,
  type ConfigField,
  type ConfigFile,
  type EditedConfig,
} from "./edited-config";
import { saveProjectConfig } from "./save-project-config";
import { findDoubleScriptName, validateScript } from "./script-draft";
import { ScriptsGroup } from "./scripts-group";
import { WriteFailureCallout, type WriteFailure } from "./write-failure-callout";

interface Props {
  serverId: string;
  repoRoot: string;
  /** As it was read last. */
  file: ConfigFile;
  /**
   * Shows the warning above the setup commands. The toast after a save goes by the flag in the
   * answer instead.
   */
  hasUncommittedWorktreeSetupChanges: boolean;
  onReload: () => void;
}

/** By host and folder: what was typed stays while its form is away, be it that the line dropped or somebody went back. */
const editedConfigs = new Map<string, EditedConfig>();

/** Edits a project's "ruvak.json". What was typed stays when the file changes meanwhile. */
export function ProjectConfigForm({ serverId, repoRoot, file, ...props }: Props) {
  const { t } = useTranslation();
  const toast = useToast();
  const place = `${serverId}::${repoRoot}`;
  // Runs once for each mount, so a form that got another host or folder by props alone would keep
  // the old draft. The caller therefore has to give it a key made of both.
  const [edited, setEdited] = useState(() => {
    const kept = editedConfigs.get(place);
    return kept ? followConfigFile(kept, file) : openConfigFile(file);
  });
  // The revision that `edited` has already taken in. It starts with the prop's own, as the initial
  // state above was made from that file.
  const [seen, setSeen] = useState(file.revision);
  const [failure, setFailure] = useState<WriteFailure | null>(null);
  const [isSaving, setSaving] = useState(false);
  // Copies each new state, also an untouched one. `void` drops the map that `set` returns, since
  // an effect may return nothing but a cleanup function.
  useEffect(() => void editedConfigs.set(place, edited), [place, edited]);
  // What is being saved is what the form shows, until the host has answered.
  if (!isSaving && !dequal(seen, file.revision)) {
    // Setting state during render makes React render again at once. `seen` then equals the prop's
    // revision, so the condition is false the second time; without this line it would loop.
    setSeen(file.revision);
    setEdited(followConfigFile(edited, file));
    // The failure belonged to the older revision. Clearing it also unlocks saving after a "stale"
    // answer.
    setFailure(null);
  }
  const { draft, contested } = edited;

  // Merges the changed parts into the newest draft, so that two edits before the next render both
  // count. `edit` gets that draft because nested values, such as one metadata prompt, must be
  // built from it.
  const change = (edit: (current: ProjectConfigDraft) => Partial<ProjectConfigDraft>) => {
    setEdited((current) => ({ ...current, draft: { ...current.draft, ...edit(current.draft) } }));
    // A rename or a removal may have settled the double name, and the next save looks again. The
    // other failures stay, since typing does not change them.
    if (failure?.kind === "double") setFailure(null);
  };
  // Offers the file's version of a contested field. With texts given, equal ones need no notice:
  // "npm ci" typed and "npm ci" in the file shows nothing, "make" in the file shows it. The
  // scripts pass no texts, so for them being contested is enough.
  const showOtherVersion = (field: ConfigField, written?: string, told?: string) =>
    contested.has(field) &&
    (told === undefined || told !== written) && (
      <OtherVersionNotice
        text={told}
        disabled={isSaving}
        onTake={() => setEdited((current) => takeFromFile(current, field))}
      />
    );

  // Gives back the failure instead of setting it, and null when the file was written. What is
  // thrown on the way to the host or back ends up as a "failed" with its message.
  async function write(): Promise<WriteFailure | null> {
    // Checked before anything is sent. Names are compared exactly as typed, so "dev" and "Dev" do
    // not count as double.
    const name = findDoubleScriptName(draft.scripts);
    if (name !== undefined) return { kind: "double", name };
    try {
      // Config and revision both come from `edited.file`, not from the `file` prop. They have to
      // belong together: a newer revision with an older base would let the host accept a config
      // that lacks the newer changes.
      const config = applyDraftToConfig({ draft, base: edited.file.config });
      const expectedRevision = edited.file.revision;
      const answer = await saveProjectConfig({ serverId, repoRoot, config, expectedRevision });
      if (answer.ok) {
        // The answer becomes the new base, with its own revision, so the next save expects what
        // this one has written.
        setEdited(openConfigFile(answer));
        const saved = t("settings.project.actions.saved");
        // The next worktree has only what was committed.
        const next = answer.hasUncommittedWorktreeSetupChanges && t("settings.project.worktree.uncommittedTitle");
        toast.show(next ? `${saved} · ${next}` : saved, { variant: "success" });
        return null;
      }
      const { code } = answer.error;
      // Has a kind of its own because trying again with the same revision can't help: it disables
      // the save button until the failure is cleared by a reload or a new revision.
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
    // The button's own `disabled` is not enough, because the callout's retry comes here too.
    if (isSaving || failure?.kind === "stale") return;
    setSaving(true);
    // Overwrites the last failure, with null after a success. `isSaving` is still true here, so
    // the revision that the save puts into the query cache is not worked in before `write` has set
    // the new base.
    setFailure(await write());
    setSaving(false);
  }

  // The file brought into the draft's form, so that its texts can be compared with the typed ones
  // field by field.
  const told = configToDraft(edited.file.config);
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
          {showOtherVersion("setupText", draft.setupText, told.setupText)}
        </SettingsSection>
        <SettingsSection flush title={t("settings.project.worktree.teardown")} trailing={docs}>
          <SettingsTextAreaCard
            accessibilityLabel={t("settings.project.worktree.teardownAccessibility")}
            placeholder="docker compose down"
            value={draft.teardownText}
            editable={!isSaving}
            onChangeText={(teardownText) => change(() => ({ teardownText }))}
          />
          {showOtherVersion("teardownText", draft.teardownText, told.teardownText)}
        </SettingsSection>
      </SettingsGroup>
      <ScriptsGroup
        scripts={draft.scripts}
        isLocked={isSaving}
        onChange={(edit) => change(({ scripts }) => ({ scripts: edit(scripts) }))}
      >
        {showOtherVersion("scripts")}
      </ScriptsGroup>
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
            {showOtherVersion(key, draft.metadataPrompts[key], told.metadataPrompts[key])}
          </SettingsSection>
        ))}
      </SettingsGroup>
      {failure && (
        <WriteFailureCallout
          failure={failure}
          onRetry={() => void save()}
          onReload={() => {
            // Cleared before the answer is there. Should the file turn out unchanged, its revision
            // is the same and nothing else would take the callout away.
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
