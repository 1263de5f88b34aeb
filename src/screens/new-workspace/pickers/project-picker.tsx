/*
 * Lets a person choose the project of the new workspace on one host, by pressing the badge or by a
 * keyboard action. The rows come from two props that belong together: `options` gives ids and
 * order, and `projectByOptionId` gives the project behind each id. The selected project comes
 * separately, so the badge can name one that the host does not list. The list's footer leads to
 * adding a project instead.
 */
import { useId, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import type { HostInstance } from "react-native";
import { getHostProjectSourceDirectory, type HostProjectCandidate } from "@/host-runtime/across-hosts/host-projects";
import { useHostRuntimeIsConnected } from "@/host-runtime/use-host-runtime";
import { useOpenAddProject } from "@/navigation/use-add-project-flow";
import { useHasHydratedWorkspaces } from "@/replica/workspace/use-workspaces";
import type { WorkspaceStructureProject } from "@/replica/workspace/workspace-structure";
import { createProjectIconTarget } from "@/sidebar/model/project-places";
import { ProjectIconView } from "@/sidebar/project-icons/project-icon-view";
import { useProjectIcons } from "@/sidebar/project-icons/use-project-icons";
import { Combobox } from "@/ui/combobox/combobox";
import { ComboboxItem } from "@/ui/combobox/combobox-item";
import type { OptionRowState } from "@/ui/combobox/combobox-props";
import { Folder, FolderPlus } from "@/ui/icons";
import { Shortcut } from "@/ui/keyboard/shortcut";
import { useKeyboardActionHandler } from "@/ui/keyboard/use-keyboard-action-handler";
import { useShortcutKeys } from "@/ui/shortcuts/use-shortcut-keys";
import { ICON_SIZE } from "@/ui/theme/scales";
import { useStableValue } from "@/ui/use-stable-value";
import { canPickProject } from "../use-project-picker";
import { BadgeIcon, PickerBadge } from "./picker-badge";

interface Props {
  /**
   * Turns the keyboard action off while another screen covers this one, so a covered picker does
   * not open.
   */
  isOnScreen: boolean;
  serverId: string;
  selectedProject: HostProjectCandidate | null;
  options: readonly { id: string; label: string }[];
  /**
   * An id without an entry here draws an empty row, and a selected one makes the badge add the
   * project's folder to its name.
   */
  projectByOptionId: ReadonlyMap<string, WorkspaceStructureProject>;
  selectedOptionId: string;
  /**
   * Passed on to `canPickProject`, which decides row by row whether a project can be chosen; the
   * others still show, but disabled.
   */
  allowAllProjects: boolean;
  disabled: boolean;
  onSelect: (optionId: string) => void;
}

export function ProjectPicker(props: Props) {
  const { serverId, selectedProject, options, projectByOptionId, selectedOptionId, allowAllProjects, disabled } = props;
  const { t } = useTranslation();
  const openAddProject = useOpenAddProject();
  const addProjectKeys = useShortcutKeys("new-agent");
  const anchor = useRef<HostInstance>(null);
  const [isOpen, setOpen] = useState(false);
  const isConnected = useHostRuntimeIsConnected(serverId);
  // Counts as loading only while the host is connected, so an offline host shows "No projects
  // available." and not an endless "Loading projects...". The hook stands left of `&&` because it
  // has to run on every render; behind `isConnected` it would be skipped at times and break
  // React's order of hooks.
  const isLoading = !useHasHydratedWorkspaces(serverId) && isConnected;
  // The list of icon targets is built anew on each render, hence `useStableValue` around it.
  const icons = useProjectIcons(
    useStableValue(
      [...projectByOptionId.values()].flatMap(({ viewKey, hosts }) => {
        // A project can lie on several hosts, and the icon is asked for at its place on this one.
        // Without such a place, or without a target for it, the empty array makes `flatMap` drop
        // the project.
        const place = hosts.find((host) => host.serverId === serverId);
        return (place && createProjectIconTarget(viewKey, place)) ?? [];
      }),
    ),
  );
  useKeyboardActionHandler({
    // Several of these screens can lie on one another, and each needs its own when it comes back.
    handlerId: `new-workspace-project-pick:${useId()}`,
    actions: ["workspace.project.pick"],
    priority: 0,
    enabled: props.isOnScreen && options.length > 0 && !disabled,
    handle() {
      setOpen(true);
      return true;
    },
  });

  // Asks for just the two fields that selected projects and listed ones share, so the badge and
  // the rows can both use it. The icon is looked up by view key and may not be there.
  const iconOf = ({ viewKey, projectName }: Pick<HostProjectCandidate, "viewKey" | "projectName">) => (
    <ProjectIconView
      iconDataUri={icons.get(viewKey)}
      projectName={projectName}
      projectViewKey={viewKey}
      size={ICON_SIZE.md}
    />
  );

  /** A link can call a folder what it likes: the folder itself shows, unless the host knows the project. */
  function nameOf(project: HostProjectCandidate): string {
    // While the projects load, a missing entry proves nothing, so the plain name shows until then.
    // After that, an unlisted project "app" in "/work/app" reads "app (/work/app)"; with no folder
    // on this host it stays "app".
    const isKnown = isLoading || projectByOptionId.has(selectedOptionId);
    const folder = isKnown ? null : getHostProjectSourceDirectory(project, serverId);
    return folder ? `${project.projectName} (${folder})` : project.projectName;
  }

  function renderOption({ option: { id }, ...row }: OptionRowState) {
    const project = projectByOptionId.get(id);
    // An empty fragment, since the row renderer returns an element and not null.
    if (!project) return <></>;
    const { projectName, iconWorkingDir } = project;
    return (
      <ComboboxItem
        {...row}
        label={projectName}
        description={getHostProjectSourceDirectory(project, serverId) ?? iconWorkingDir}
        leadingSlot={iconOf(project)}
        disabled={disabled || !canPickProject(project, allowAllProjects)}
      />
    );
  }

  return (
    <>
      <PickerBadge
        ref={anchor}
        accessibilityLabel="Workspace project"
        tooltip={t("newWorkspace.tooltips.project")}
        icon={selectedProject ? iconOf(selectedProject) : <BadgeIcon icon={Folder} />}
        label={selectedProject ? nameOf(selectedProject) : "Choose project"}
        disabled={disabled}
        isOpen={isOpen}
        onPress={() => setOpen(true)}
      />
      <Combobox
        options={options}
        value={selectedOptionId}
        onSelect={(id) => {
          props.onSelect(id);
          setOpen(false);
        }}
        anchorRef={anchor}
        open={isOpen}
        onOpenChange={setOpen}
        searchPlaceholder="Search projects"
        title="Project"
        emptyText={isLoading ? "Loading projects..." : "No projects available."}
        desktopPlacement="bottom-start"
        desktopMinWidth={360}
        renderOption={renderOption}
        footer={
          <ComboboxItem
            label={t("sidebar.actions.addProject")}
            leadingSlot={<BadgeIcon icon={FolderPlus} />}
            trailingSlot={<Shortcut chord={addProjectKeys} />}
            onPress={() => {
              // Closes the list before the other flow starts, so it is not left open behind it.
              setOpen(false);
              openAddProject(serverId);
            }}
          />
        }
      />
    </>
  );
}
