import type { CheckoutPrStatus } from "../../../src/protocol/checkout-records.ts";
import type { ForgeId } from "../../../src/protocol/forge.ts";
import type {
  CheckoutCheckDetails,
  ForgeSearchItem,
  MergeMethod,
  PullRequestTimelineItem,
} from "../../../src/protocol/pull-request-messages.ts";

/** One site of a forge: the company's own, or one that somebody runs. */
export interface ForgeSite {
  forge: ForgeId;
  /** As in a remote's address, with the port of an http address: "github.com", "code.example.org:3000". */
  host: string;
  /** The address of its pages, without a slash at the end. */
  url: string;
}

/** Whether this host may ask a site in the person's name. */
export type ForgeAccess = "authenticated" | "unauthenticated" | "cli_missing";

/** One language that forges speak. Several kinds of forge can have the same. */
export interface ForgeModule {
  readonly forges: readonly ForgeId[];
  /**
   * Tells without any request to the site, which may be a stranger's: until the person is known to be signed in there,
   * the site is asked for nothing, since the program would send along whatever token it has.
   */
  findAccess(site: ForgeSite): Promise<ForgeAccess>;
  /** The host keeps what this gives, one for each site. */
  connect(site: ForgeSite): ForgeConnection;
}

/** A change request by its number, in the repository that it asks to take something. */
export interface RequestPlace {
  /** The repository's path: "owner/name", "group/subgroup/name". */
  project: string;
  number: number;
}

/** What a list tells of a change request. */
export interface FoundRequest extends RequestPlace {
  state: "open" | "merged" | "closed";
  /** The bare name of the branch that it wants to have merged. */
  headRefName: string;
  /** The last commit that the request has, or had when it was merged or closed. */
  headCommit: string;
  /** Any text that differs when something that is shown of the request may be different. */
  version: string;
}

/** All that is shown of a change request, except for what was said and done in it. */
export interface RequestDetails {
  found: FoundRequest;
  /** Its `forgeSpecific` has the time of the last change too, since clients load the conversation anew when it differs. */
  status: CheckoutPrStatus;
  /** Checks are running, or the forge is yet to find out whether it can be merged: it is worth asking again soon. */
  isChanging: boolean;
  /** The forge has been told to merge it as soon as it may, and is yet to do it. */
  isWaitingToMerge: boolean;
}

export interface ProjectDetails {
  /** As the forge calls the repository today. A remote may have an earlier name of it. */
  project: string;
  /** The repository that it was forked from. */
  parent: string | null;
  defaultBranch: string;
}

export interface ForgeSearch {
  /** What the person typed: never part of a command, or of a query's own language. */
  text: string;
  limit: number;
  /** At least one. */
  kinds: readonly ForgeSearchItem["kind"][];
}

export interface NewRequest {
  /** The repository of the branch `head`; another than that of the request when it is a fork. */
  headProject: string;
  head: string;
  base: string;
  title: string;
  body: string;
}

export interface WantedMerge {
  method: MergeMethod;
  /** Nothing else may be merged: where the forge has another by now, this fails with "moved". */
  commit: string;
}

/**
 * A site of a forge, as the host asks it. Whatever fails does so with a `ForgeError`. A repository is always given by its
 * path. What comes back holds the forge's words and facts, and nothing that it didn't say.
 */
export interface ForgeConnection {
  /** The ref under which a repository has the last commit of a change request, also of one from a fork. */
  requestRef(number: number): string;

  readProject(project: string): Promise<ProjectDetails>;
  /**
   * The requests of these branches of the repository, made in it or in the one that it was forked from: at least the
   * newest open one of each branch, or else the newest. Those of one repository come newest first. Every fork can have a
   * branch of the same name: those are others.
   */
  findRequests(project: string, branches: readonly string[]): Promise<FoundRequest[]>;
  readRequest(place: RequestPlace): Promise<RequestDetails>;
  /** Reviews and comments, the oldest first. */
  readTimeline(place: RequestPlace): Promise<{ items: PullRequestTimelineItem[]; truncated: boolean }>;
  /** `run` is the number that the check has in a status, `checkRunId` or else `workflowRunId`. */
  readCheckDetails(
    project: string,
    run: { checkRunId?: number | undefined; workflowRunId?: number | undefined },
  ): Promise<CheckoutCheckDetails>;
  /** The branch of a change request from another repository has its name from `nameStrangersBranch`. */
  search(project: string, search: ForgeSearch): Promise<ForgeSearchItem[]>;
  /**
   * One issue and one change request can have the same number on some forges, so this gives up to two. Branches are called as
   * in a search: what runs of a change request before a person allows it depends on that.
   */
  findByNumber(project: string, number: number, kinds: ForgeSearch["kinds"]): Promise<ForgeSearchItem[]>;

  /** The host has pushed the branch, and has looked whether there is a request already. */
  create(project: string, request: NewRequest): Promise<{ number: number; url: string }>;
  /** Resolves when the forge has accepted it. The host reads afterwards whether it is merged. */
  merge(place: RequestPlace, wanted: WantedMerge): Promise<void>;
  /** Has the forge merge it as soon as it may. With nothing to wait for it is merged at once. */
  mergeWhenReady(place: RequestPlace, wanted: WantedMerge): Promise<void>;
  /** The forge doesn't merge it by itself any more. */
  cancelMerge(place: RequestPlace): Promise<void>;
}
