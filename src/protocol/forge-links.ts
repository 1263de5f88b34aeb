import { FORGE_IDS, type ForgeId } from "./forge.ts";

interface ForgeUrlGrammar {
  /** Between a repository and a branch, for its folders and for its files. */
  treeInfix: string;
  blobInfix: string;
  /** Between the first and the last of several lines. */
  lineRange: string;
  /** Between a repository and a number. */
  changeRequestInfix: string;
  issueInfix: string;
  /** After the address of a change request, for the page with its checks. */
  checksSuffix?: string;
}

const GITEA_FAMILY_URL_GRAMMAR: ForgeUrlGrammar = {
  treeInfix: "/src/branch/",
  blobInfix: "/src/branch/",
  lineRange: "-L",
  changeRequestInfix: "/pulls/",
  issueInfix: "/issues/",
};
export const FORGE_URL_GRAMMARS: Record<ForgeId, ForgeUrlGrammar> = {
  github: {
    treeInfix: "/tree/",
    blobInfix: "/blob/",
    lineRange: "-L",
    changeRequestInfix: "/pull/",
    issueInfix: "/issues/",
    checksSuffix: "/checks",
  },
  gitlab: {
    treeInfix: "/-/tree/",
    blobInfix: "/-/blob/",
    lineRange: "-",
    changeRequestInfix: "/-/merge_requests/",
    issueInfix: "/-/issues/",
    checksSuffix: "/pipelines",
  },
  gitea: GITEA_FAMILY_URL_GRAMMAR,
  forgejo: GITEA_FAMILY_URL_GRAMMAR,
  codeberg: GITEA_FAMILY_URL_GRAMMAR,
};

export const FORGE_BRAND_LABELS: Record<ForgeId, string> = {
  github: "GitHub",
  gitlab: "GitLab",
  gitea: "Gitea",
  forgejo: "Forgejo",
  codeberg: "Codeberg",
};

const encodeSteps = (path: string) => path.split("/").map(encodeURIComponent).join("/");

interface RemotePlace {
  /**
   * The address of the forge's web pages, with its protocol: a forge in a private network may offer only plain http.
   */
  site: string;
  host: string;
  path: string;
}

/** Where a remote is, and no more, since its address can hold a user's name and token. */
export function parseRemoteUrl(remoteUrl: string | null): RemotePlace | null {
  const text = remoteUrl?.trim() ?? "";
  // "git@host:path". One letter before the colon is a drive.
  const [, shortHost, shortPath] = /^(?:[^@/:]+@)?([^@/:]{2,}):(?!\/\/)\/*(.+)$/.exec(text) ?? [];
  try {
    const url = new URL(shortHost ? `https://${shortHost}/${encodeSteps(shortPath!)}` : text);
    if (!/^(https?|ssh|git):$/.test(url.protocol)) return null;
    // The port of an http address is that of the web pages too; the port of an SSH address is not. "ssh." and "altssh."
    // begin the names under which GitHub and GitLab take SSH where a firewall lets only the web's ports through.
    const host = url.protocol.startsWith("http") ? url.host : url.hostname.replace(/^(alt)?ssh\./, "");
    const path = url.pathname.replace(/\/+$/, "").replace(/\.git$/, "");
    const site = `${url.protocol === "http:" ? "http" : "https"}://${host}`;
    return host && path ? { site, host, path } : null;
  } catch {
    return null;
  }
}

/** Told by the host's name, such as "gitlab.example.org". */
export function forgeFromRemoteUrl(remoteUrl: string | null): ForgeId | null {
  const words = parseRemoteUrl(remoteUrl)?.host.toLowerCase().split(/[.:-]/);
  return FORGE_IDS.find((forge) => words?.includes(forge)) ?? null;
}

interface Branch {
  forge: ForgeId;
  remoteUrl: string | null;
  branch: string | null;
}

function buildUrl({ forge, remoteUrl, branch }: Branch, infix: "treeInfix" | "blobInfix"): string | null {
  const remote = parseRemoteUrl(remoteUrl);
  if (!remote || !branch) return null;
  return `${remote.site}${remote.path}${FORGE_URL_GRAMMARS[forge][infix]}${encodeSteps(branch)}`;
}

/** The forge's page of a branch. */
export function buildBranchTreeUrl(branch: Branch): string | null {
  return buildUrl(branch, "treeInfix");
}

/** The forge's page of a file, at some of its lines. */
export function buildBlobUrl({
  path,
  lineStart,
  lineEnd,
  ...branch
}: Branch & { path: string; lineStart?: number; lineEnd?: number }): string | null {
  const url = buildUrl(branch, "blobInfix");
  if (!url) return null;
  const range = lineStart && lineEnd && lineEnd > lineStart ? FORGE_URL_GRAMMARS[branch.forge].lineRange + lineEnd : "";
  return `${url}/${encodeSteps(path)}${lineStart ? `#L${lineStart}${range}` : ""}`;
}

/** The page with the checks of a change request; null where the forge has none. */
export function buildForgeChecksUrl(forge: ForgeId, changeRequestUrl: string): string | null {
  const suffix = FORGE_URL_GRAMMARS[forge].checksSuffix;
  return suffix === undefined ? null : changeRequestUrl + suffix;
}
