import { router } from "expo-router";
import type { ThemedIconProps } from "@/ui/themed-icon";
import { shortenPath } from "@/base/shorten-path";
import { buildSettingsAddHostRoute } from "@/navigation/settings-routes";
import { GitHubIcon } from "@/ui/brand-icons";
import { Folder, FolderOpen, FolderPlus, HardDrive, Plus, Search, Server } from "@/ui/icons";
import {
  openGithubLocationPage,
  openNewDirectoryNamePage,
  pushAddProjectPage,
  type AddProjectFlowState,
  type AddProjectPage,
  type GithubRepositoryChoice,
} from "./add-project-flow-state";
import { buildAddProjectMethods, filterAddProjectHosts, type AddProjectHost } from "./add-project-host";
import {
  buildCloneLocationOptions,
  buildManualGithubRepositoryChoices,
  buildSuggestedParentDirectories,
} from "./clone-choices";
import { pathBaseName } from "./directory-paths";
import { buildProjectPickerOptions } from "./project-picker-options";
import { lastCloneParentByHost, type useAddProjectSteps } from "./use-add-project-steps";

/** A row of the list. */
export interface FlowOption {
  id: string;
  title: string;
  subtitle?: string | undefined;
  icon: ThemedIconProps["icon"];
  disabled?: boolean | undefined;
  select: () => void;
}

interface Context {
  hosts: readonly AddProjectHost[];
  host: AddProjectHost | null;
  /** Root paths of the host's projects. */
  projectPaths: readonly string[];
  directories: readonly string[];
  repositories: readonly GithubRepositoryChoice[];
  steps: ReturnType<typeof useAddProjectSteps>;
  go: (change: (state: AddProjectFlowState) => AddProjectFlowState) => void;
  close: () => void;
}

const methodIcons = { "directory-search": Search, browse: FolderOpen, github: GitHubIcon, "new-directory": FolderPlus };

export function buildFlowOptions(page: AddProjectPage, context: Context): FlowOption[] {
  const { projectPaths, directories, steps, go } = context;
  const suggested = { recommendedPaths: projectPaths, serverPaths: directories };
  switch (page.kind) {
    case "host":
      return buildHostOptions(page.query, context);
    case "method":
      return buildMethodOptions(page.hostId, context);
    case "directory-search":
      return buildProjectPickerOptions({ ...suggested, query: page.query }).map(({ kind, path }) => ({
        id: path,
        title: shortenPath(path),
        subtitle: kind === "path" ? "Open this path" : shortenPath(path) === path ? undefined : path,
        icon: Folder,
        select: () => void steps.add(path),
      }));
    case "github-search":
      return buildRepositoryOptions(page, context);
    case "github-location":
      return buildLocationOptions(page, context);
    case "new-directory-parent":
      return buildProjectPickerOptions({ ...suggested, query: page.query }).map(({ kind, path }) => ({
        id: path,
        title: shortenPath(path),
        subtitle: kind === "path" ? "Use this parent" : path,
        icon: Folder,
        select: () => go((state) => openNewDirectoryNamePage(state, page.hostId, path)),
      }));
    case "new-directory-name":
      return [];
  }
}

function buildHostOptions(query: string, { hosts, go, close }: Context): FlowOption[] {
  if (hosts.length === 0) {
    const select = () => {
      close();
      router.push(buildSettingsAddHostRoute(Date.now()));
    };
    return [{ id: "add-host", title: "Add host", subtitle: "No connected hosts", icon: Plus, select }];
  }
  return filterAddProjectHosts(hosts, query).map(({ serverId, label }) => ({
    id: serverId,
    title: label,
    subtitle: serverId,
    icon: Server,
    select: () => go((state) => pushAddProjectPage(state, { kind: "method", hostId: serverId })),
  }));
}

function buildMethodOptions(hostId: string, { host, steps, go }: Context): FlowOption[] {
  const open = (kind: "directory-search" | "github-search" | "new-directory-parent") => () =>
    go((state) => pushAddProjectPage(state, { kind, hostId, query: "" }));
  const actions = {
    "directory-search": open("directory-search"),
    browse: () => void steps.browse(),
    github: open("github-search"),
    "new-directory": open("new-directory-parent"),
  };
  return (host ? buildAddProjectMethods(host) : []).map(({ id, label, description, disabled }) => ({
    id,
    title: label,
    subtitle: description,
    icon: methodIcons[id],
    disabled,
    select: actions[id],
  }));
}

function buildRepositoryOptions(
  { query, hostId }: { query: string; hostId: string },
  { repositories, go }: Context,
): FlowOption[] {
  const typed = query.trim().toLowerCase();
  const isFound = repositories.some(({ nameWithOwner, cloneUrl }) =>
    [nameWithOwner, cloneUrl].some((text) => text.toLowerCase() === typed),
  );
  return [...(isFound ? [] : buildManualGithubRepositoryChoices(query)), ...repositories].map((repository) => {
    const { id, nameWithOwner, cloneProtocol, description } = repository;
    return {
      id,
      title: cloneProtocol ? `${nameWithOwner} via ${cloneProtocol.toUpperCase()}` : nameWithOwner,
      subtitle: description ?? undefined,
      icon: GitHubIcon,
      select: () => go((state) => openGithubLocationPage(state, hostId, repository)),
    };
  });
}

function buildLocationOptions(
  { query, hostId, repository }: Extract<AddProjectPage, { kind: "github-location" }>,
  { projectPaths, directories, steps }: Context,
): FlowOption[] {
  const lastParent = lastCloneParentByHost.get(hostId);
  const suggested = buildSuggestedParentDirectories(projectPaths);
  const recommendedPaths = lastParent === undefined ? suggested : [lastParent, ...suggested];
  const parents = buildProjectPickerOptions({ recommendedPaths, serverPaths: directories, query });
  return buildCloneLocationOptions({
    parents: parents.map(({ path }) => path),
    repositoryName: pathBaseName(repository.nameWithOwner),
    existingPaths: [...projectPaths, ...directories],
  }).map(({ path, displayPath, secondaryText, disabled }) => ({
    id: path,
    title: shortenPath(displayPath),
    subtitle: secondaryText,
    icon: HardDrive,
    disabled,
    select: () => void steps.clone(repository, path),
  }));
}
