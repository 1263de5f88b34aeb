import type { GithubRepository } from "@/protocol/project-messages";
import type { AddProjectHost } from "./add-project-host";

/** A repository that can be cloned: found by a search, or made from what was typed. */
export type GithubRepositoryChoice = Pick<GithubRepository, "id" | "nameWithOwner" | "description" | "cloneUrl"> & {
  cloneProtocol?: "https" | "ssh";
};

type PageKind =
  | { kind: "host"; query: string }
  | { kind: "method"; hostId: string }
  | { kind: "directory-search" | "github-search" | "new-directory-parent"; hostId: string; query: string }
  | { kind: "github-location"; hostId: string; query: string; repository: GithubRepositoryChoice }
  | { kind: "new-directory-name"; hostId: string; parentPath: string; name: string };

interface PageStatus {
  /** Of the highlighted row. */
  activeIndex: number;
  /** What its own step has failed with. */
  error: string | null;
  isSubmitting: boolean;
}

/** Every page has an id of its own, so that a step which ends late speaks to the page that began it, or to none. */
export type AddProjectPage = PageKind & PageStatus & { id: number };
type NewPage = PageKind & Partial<PageStatus>;

export interface AddProjectFlowState {
  hosts: readonly AddProjectHost[];
  /** Never empty; the last one is on screen. */
  pages: readonly AddProjectPage[];
  nextPageId: number;
  /** By host and parent directory: the name last typed. */
  newDirectoryNameDrafts: ReadonlyMap<string, string>;
  /** By host and repository. */
  githubLocationDrafts: ReadonlyMap<string, { query: string; activeIndex: number }>;
}

/** Neither an id nor a path can hold this character. */
const draftKey = (hostId: string, of: string) => `${hostId}\0${of}`;

function findStartingHost(hosts: readonly AddProjectHost[], preferredHostId?: string): AddProjectHost | undefined {
  const preferred = hosts.find(({ serverId }) => serverId === preferredHostId);
  return preferred ?? (hosts.length === 1 ? hosts[0] : undefined);
}

export function openAddProjectFlow(hosts: readonly AddProjectHost[], preferredHostId?: string): AddProjectFlowState {
  const host = findStartingHost(hosts, preferredHostId);
  const empty = {
    hosts,
    pages: [],
    nextPageId: 1,
    newDirectoryNameDrafts: new Map(),
    githubLocationDrafts: new Map(),
  };
  return pushAddProjectPage(empty, host ? { kind: "method", hostId: host.serverId } : { kind: "host", query: "" });
}

/**
 * Takes over which hosts are online now. While the person has yet to choose one, the flow goes on by itself once only
 * one host can be meant.
 */
export function applyAvailableAddProjectHosts(
  state: AddProjectFlowState,
  hosts: readonly AddProjectHost[],
  preferredHostId?: string,
): AddProjectFlowState {
  const isChoosing = state.pages.length === 1 && state.pages[0]?.kind === "host";
  const host = isChoosing ? findStartingHost(hosts, preferredHostId) : undefined;
  if (!host) return { ...state, hosts };
  return pushAddProjectPage({ ...state, hosts, pages: [] }, { kind: "method", hostId: host.serverId });
}

export function currentAddProjectPage({ pages }: AddProjectFlowState): AddProjectPage {
  const page = pages.at(-1);
  if (!page) throw new Error("Add Project flow must always contain a page");
  return page;
}

export function pushAddProjectPage(state: AddProjectFlowState, page: NewPage): AddProjectFlowState {
  const { pages, nextPageId } = state;
  const pushed = { activeIndex: 0, error: null, isSubmitting: false, ...page, id: nextPageId };
  return { ...state, pages: [...pages, pushed], nextPageId: nextPageId + 1 };
}

/** Null from the first page, which closes the flow. The page below comes back as it was left. */
export function backAddProjectPage(state: AddProjectFlowState): AddProjectFlowState | null {
  return state.pages.length > 1 ? { ...state, pages: state.pages.slice(0, -1) } : null;
}

export function openGithubLocationPage(
  state: AddProjectFlowState,
  hostId: string,
  repository: GithubRepositoryChoice,
): AddProjectFlowState {
  const draft = state.githubLocationDrafts.get(draftKey(hostId, repository.id));
  return pushAddProjectPage(state, { kind: "github-location", hostId, repository, query: "", ...draft });
}

export function openNewDirectoryNamePage(
  state: AddProjectFlowState,
  hostId: string,
  parentPath: string,
): AddProjectFlowState {
  const name = state.newDirectoryNameDrafts.get(draftKey(hostId, parentPath)) ?? "";
  return pushAddProjectPage(state, { kind: "new-directory-name", hostId, parentPath, name });
}

/** Changes nothing when the page is gone. */
export function updateAddProjectPage(
  state: AddProjectFlowState,
  pageId: number,
  change: Partial<PageStatus>,
): AddProjectFlowState {
  return { ...state, pages: state.pages.map((page) => (page.id === pageId ? { ...page, ...change } : page)) };
}

function replaceCurrentPage(state: AddProjectFlowState, page: AddProjectPage): AddProjectFlowState {
  const changed = { ...state, pages: [...state.pages.slice(0, -1), page] };
  if (page.kind === "github-location") {
    const { hostId, repository, query, activeIndex } = page;
    const drafts = new Map(state.githubLocationDrafts).set(draftKey(hostId, repository.id), { query, activeIndex });
    return { ...changed, githubLocationDrafts: drafts };
  }
  if (page.kind === "new-directory-name") {
    const drafts = new Map(state.newDirectoryNameDrafts).set(draftKey(page.hostId, page.parentPath), page.name);
    return { ...changed, newDirectoryNameDrafts: drafts };
  }
  return changed;
}

export function readAddProjectPageInput(page: AddProjectPage): string {
  if (page.kind === "method") return "";
  return page.kind === "new-directory-name" ? page.name : page.query;
}

export function setAddProjectPageInput(state: AddProjectFlowState, text: string): AddProjectFlowState {
  const page = currentAddProjectPage(state);
  if (page.kind === "method") return state;
  const fresh = { activeIndex: 0, error: null };
  return replaceCurrentPage(
    state,
    page.kind === "new-directory-name" ? { ...page, ...fresh, name: text } : { ...page, ...fresh, query: text },
  );
}

export function setAddProjectActiveIndex(state: AddProjectFlowState, activeIndex: number): AddProjectFlowState {
  return replaceCurrentPage(state, { ...currentAddProjectPage(state), activeIndex });
}

/** The next row that can be chosen, round the ends; 0 when none can. */
export function moveAddProjectSelection(
  index: number,
  enabled: readonly boolean[],
  direction: "next" | "previous",
): number {
  const { length } = enabled;
  const step = direction === "next" ? 1 : length - 1;
  for (let tried = 1; tried <= length; tried += 1) {
    const reached = (index + tried * step) % length;
    if (enabled[reached]) return reached;
  }
  return 0;
}
