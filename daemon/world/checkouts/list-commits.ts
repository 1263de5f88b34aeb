import type { CheckoutCommitEntry, CommitFileStat } from "../../../src/protocol/checkout-records.ts";
import { findBase, shortenRef } from "./find-base.ts";
import { findHead, git } from "./git.ts";
import { unquote } from "./parse-diff.ts";

const listed = 200;
const start = "\x01";
/** A message may hold any sign, but is on the same line. */
const beginning = new RegExp(`^${start}`, "m");
const format = `--format=${start}%H%x00%h%x00%s%x00%an%x00%aI`;
const statuses: Record<string, CommitFileStat["status"]> = { A: "added", D: "deleted", R: "renamed" };

export interface CommitList {
  baseRef: string | null;
  commits: CheckoutCommitEntry[];
}

/** The latest commits of a branch, newest first. */
export async function listCommits(cwd: string): Promise<CommitList> {
  const base = await findBase(cwd);
  const baseRef = base && shortenRef(base);
  if (!(await findHead(cwd))) return { baseRef, commits: [] };
  const options = ["--raw", "--numstat", "--diff-merges=first-parent", "--find-renames", "--relative"];
  const [log, onlyHere, notOnBase] = await Promise.all([
    git(cwd, ["log", `--max-count=${listed}`, format, ...options, "--"]),
    listNew(cwd, "--remotes"),
    base ? listNew(cwd, "--end-of-options", base) : undefined,
  ]);
  const commits = log
    .split(beginning)
    .slice(1)
    .map(parseCommit)
    .map((commit) => ({
      ...commit,
      isOnRemote: !onlyHere.has(commit.sha),
      isOnBase: notOnBase !== undefined && !notOnBase.has(commit.sha),
    }));
  return { baseRef, commits };
}

/** The commits that those refs lack. */
async function listNew(cwd: string, ...refs: string[]): Promise<Set<string>> {
  const commits = await git(cwd, ["rev-list", `--max-count=${listed}`, "HEAD", "--not", ...refs, "--"]);
  return new Set(commits.split("\n"));
}

function parseCommit(text: string): Omit<CheckoutCommitEntry, "isOnRemote"> {
  const [head = "", ...lines] = text.trimEnd().split("\n");
  const [sha = "", shortSha = "", subject = "", authorName = "", authorDate = ""] = head.split("\0");
  const changes = lines.filter((line) => line.startsWith(":"));
  const counts = lines.slice(lines.length - changes.length);
  const files = changes.map((change, index) => {
    const [facts = "", ...paths] = change.split("\t");
    const [additions, deletions] = (counts[index] ?? "").split("\t");
    return {
      path: unquote(paths.at(-1) ?? ""),
      additions: Number(additions) || 0, // A binary file has "-".
      deletions: Number(deletions) || 0,
      status: statuses[facts.split(" ")[4]?.[0] ?? ""] ?? "modified",
    };
  });
  return { sha, shortSha, subject, authorName, authorDate, files };
}
