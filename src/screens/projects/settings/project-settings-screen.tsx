/*
 * Finds the project's entry on one host and shows its title row and config form, or a note when
 * there is nothing to edit. The entry comes from the list of projects across hosts; the config is
 * read from the host by a query of its own further down. That query's result decides between
 * spinner, failure callout and form. The sheet for name and icon is drawn at the top, while the
 * button that opens it sits in the body and hands up a snapshot.
 */
import { useIsFocused } from "expo-router";
import { useState, type ComponentProps } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import {
  getProjectHostEntry,
  getProjectSummaryForHostProject,
  type ProjectHostEntry,
} from "@/host-runtime/across-hosts/project-summaries";
import { useProjects } from "@/host-runtime/across-hosts/use-projects";
import { useHostQuery } from "@/host-runtime/use-host-query";
import { projectConfigQueryKey } from "@/replica/server-data/query-keys";
import { requireClient } from "@/session/require-client";
import { ProjectIconView } from "@/sidebar/project-icons/project-icon-view";
import { LoadingSpinner } from "@/ui/controls/activity-indicator";
import { Button } from "@/ui/controls/button";
import { IconButton } from "@/ui/controls/icon-button";
import { ArrowLeft, Pencil } from "@/ui/icons";
import { useOpening } from "@/ui/sheets/use-opening";
import { ProjectEditSheet } from "./edit/project-edit-sheet";
import { ProjectConfigForm } from "./project-config-form";
import { ReadFailureCallout } from "./read-failure-callout";
import { useHostProjectIcons } from "./use-host-project-icons";

interface Props {
  serverId: string;
  projectId: string;
  onBackToProjects: () => void;
  showBackToProjects: boolean;
}

/**
 * What the body knows about the project to be edited. The two props left out belong to the screen,
 * which opens and closes the sheet.
 */
type EditedProject = Omit<ComponentProps<typeof ProjectEditSheet>, "visible" | "onClose">;

/** A project on one host: its name, its icon, and what it runs. */
export function ProjectSettingsScreen({ serverId, projectId, onBackToProjects, showBackToProjects }: Props) {
  const { t } = useTranslation();
  const { projects } = useProjects();
  // This state stands here, since all below is taken away with the host, and what was typed must stay.
  const [edited, setEdited] = useState<EditedProject | null>(null);
  // The sheet is drawn from `shown` and not from `edited`, so closing it is a matter of setting
  // `edited` to null.
  const { key, shown, visible } = useOpening(edited);
  const summary = getProjectSummaryForHostProject(projects, serverId, projectId);
  const host = getProjectHostEntry(summary, serverId, projectId);
  // The host must be online and the entry must name a folder, as the config is read and written by
  // that path. A path of "  " counts as none. Without a host this is undefined, which leads to the
  // note as well.
  const isEditable = host?.isOnline && host.repoRoot.trim() !== "";
  return (
    <View>
      {showBackToProjects && (
        <Button variant="ghost" size="sm" leftIcon={ArrowLeft} onPress={onBackToProjects} style={styles.back}>
          {t("settings.project.backToProjects")}
        </Button>
      )}
      {summary && host && isEditable ? (
        <ProjectSettingsBody viewKey={summary.viewKey} host={host} onEdit={setEdited} />
      ) : (
        <View style={styles.noTarget}>
          <Text style={styles.muted}>{t("settings.project.noEditableTarget")}</Text>
          {showBackToProjects && <Button onPress={onBackToProjects}>{t("settings.project.backToProjects")}</Button>}
        </View>
      )}
      {shown && <ProjectEditSheet key={key} {...shown} visible={visible} onClose={() => setEdited(null)} />}
    </View>
  );
}

interface BodyProps {
  viewKey: string;
  host: ProjectHostEntry;
  /**
   * Takes a snapshot of the project as it is at the press, so the sheet does not depend on the
   * body staying mounted.
   */
  onEdit: (project: EditedProject) => void;
}

function ProjectSettingsBody({ viewKey, host, onEdit }: BodyProps) {
  const { t } = useTranslation();
  const { serverId, projectId, projectName, projectCustomName, customIconRevision } = host;
  // The hook works on a list, so one project goes in as a list of one. A missing entry becomes
  // null, which the snapshot takes over as "no icon at hand".
  const icon = useHostProjectIcons([{ viewKey, host }]).get(viewKey) ?? null;
  return (
    <>
      <View style={styles.title}>
        <ProjectIconView iconDataUri={icon} projectName={projectName} projectViewKey={viewKey} size={28} />
        <Text role="heading" aria-level={2} numberOfLines={1} style={styles.name}>
          {projectName}
        </Text>
        <IconButton
          icon={Pencil}
          label={t("settings.project.edit.title")}
          size="small"
          onPress={() =>
            onEdit({
              serverId,
              projectId,
              projectViewKey: viewKey,
              snapshot: {
                projectName,
                projectCustomName,
                hasCustomIcon: customIconRevision !== null,
                currentIconDataUri: icon,
              },
            })
          }
        />
      </View>
      <ProjectConfig host={host} />
    </>
  );
}

/**
 * Stands apart from the title row so that reading the config, waiting for it or failing at it
 * leaves the name and the edit button in place.
 */
function ProjectConfig({ host: { serverId, repoRoot } }: Pick<BodyProps, "host">) {
  // Passed on as `subscribed`, which ties the query to the screen being in front.
  const isFocused = useIsFocused();
  // The key holds host and folder, the same pair that saving uses when it puts its answer into the
  // cache. A saved config thus arrives here as `data` and reaches the form as a new revision.
  const { data, error, isFetching, refetch } = useHostQuery(serverId, {
    queryKey: projectConfigQueryKey(serverId, repoRoot),
    // As the function is async, a throw from `requireClient` becomes a rejected promise and so
    // lands in `error` like a failed call.
    queryFn: async () => requireClient(serverId).readProjectConfig(repoRoot),
    dataShape: "value",
    // The file may have been changed by anybody, so that each visit reads it.
    staleTimeMs: 0,
    subscribed: isFocused,
    retry: false,
  });
  // Shared by both callouts and the form. `void` drops the promise, since the outcome shows up in
  // the query's own state.
  const reload = () => void refetch();
  // Looked at before `data`, so an error replaces the form even if an earlier read is still there.
  // What was typed is kept outside the form and comes back with it.
  if (error) return <ReadFailureCallout error={error} isReloading={isFetching} onReload={reload} />;
  if (!data) {
    return (
      <View style={styles.loading}>
        <LoadingSpinner />
      </View>
    );
  }
  // The host has answered, but with a refusal: this goes by its code, while the case above has an
  // error and no code.
  if (!data.ok) return <ReadFailureCallout code={data.error.code} isReloading={isFetching} onReload={reload} />;
  // The key makes a new form for another host or folder, because the form picks up its kept draft
  // on mounting. A project without a config starts from an empty object, and a missing flag for
  // uncommitted changes counts as false.
  return (
    <ProjectConfigForm
      key={`${serverId}::${repoRoot}`}
      serverId={serverId}
      repoRoot={repoRoot}
      file={{ config: data.config ?? {}, revision: data.revision }}
      hasUncommittedWorktreeSetupChanges={data.hasUncommittedWorktreeSetupChanges === true}
      onReload={reload}
    />
  );
}

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  back: { alignSelf: "flex-start", marginBottom: spacing[4], marginLeft: -spacing[2] },
  noTarget: { alignItems: "flex-start", gap: spacing[4] },
  muted: { color: colors.foregroundMuted, ...text.body },
  title: { flexDirection: "row", alignItems: "center", gap: spacing[3], marginBottom: spacing[8] },
  name: { flexShrink: 1, color: colors.foreground, ...text.heading },
  loading: { alignItems: "center", padding: spacing[8] },
}));
