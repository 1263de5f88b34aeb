import { appendFile, mkdir, readdir, readFile, writeFile } from "node:fs/promises";
import { join, relative } from "node:path";
import { git } from "../world/checkouts/git.ts";
import { playedBranches } from "./change-requests.ts";
import { demoRemote } from "./forge-items.ts";
import { commits, type DemoCommit } from "./supper/commits.ts";

const day = 24 * 60 * 60 * 1000;
const sources = join(import.meta.dirname, "supper");

/**
 * Makes the demo project in a new folder: a history, a remote that has most of it, a branch, and work in progress. The
 * first start waits for it, so git gets all commits at once, rather than each by some processes of its own.
 */
export async function makeRepository(folder: string, now: Date): Promise<void> {
  const remote = `${folder}.git`;
  const history = await Promise.all(commits.map((commit, index) => describeCommit(commit, index + 1, now)));
  const pushed = history.filter((_, index) => !commits[index]?.isOnlyHere);
  /** The latest commit of the main branch that the remote has, by its number. */
  const remoteMain = commits.findLastIndex(({ branch, isOnlyHere }) => !branch && !isOnlyHere) + 1;
  const describePlayed = async (place: string) => {
    const ideas = playedBranches.map(({ branch, adds }) => describeIdea(`${place}/${branch}`, adds, remoteMain, now));
    return (await Promise.all(ideas)).join("");
  };

  await mkdir(folder, { recursive: true });
  await git(folder, ["init", "--quiet", "--initial-branch", "main"]);
  await git(folder, ["init", "--quiet", "--initial-branch", "main", "--bare", remote]);
  await appendFile(join(folder, ".git/config"), describeConfig(remote));
  await git(remote, ["fast-import", "--quiet"], { input: pushed.join("") + (await describePlayed("refs/heads")) });
  const remoteBranches = [
    `reset refs/remotes/origin/main\nfrom :${remoteMain}\n`,
    await describePlayed("refs/remotes/origin"),
  ];
  commits.forEach(({ branch }, index) => {
    if (branch) remoteBranches.push(`reset refs/remotes/origin/${branch}\nfrom :${index + 1}\n`);
  });
  await git(folder, ["fast-import", "--quiet"], { input: history.join("") + remoteBranches.join("") });
  await git(folder, ["reset", "--quiet", "--hard"]);

  await appendFile(join(folder, "README.md"), "\nReceipts are named after the evening, not after the restaurant.\n");
  await writeFile(
    join(folder, "receipts/sunday.txt"),
    "# Brunch, Ana paid\nPancakes  18.00  Ana, Ben\nCoffee     7.40  Ana, Ben\n",
  );
}

/**
 * The user's git may know no name, or sign every commit: this repository has settings of its own for both. The remote
 * has an address like any other, and git finds it in the folder beside this one.
 */
const describeConfig = (remote: string) => `[user]
	name = You
	email = you@example.org
[commit]
	gpgSign = false
[url ${JSON.stringify(remote)}]
	insteadOf = ${demoRemote}
[remote "origin"]
	url = ${demoRemote}
	fetch = +refs/heads/*:refs/remotes/origin/*
[branch "main"]
	remote = origin
	merge = refs/heads/main
[branch "round-up-tips"]
	remote = origin
	merge = refs/heads/round-up-tips
`;

/** As "git fast-import" reads it, with a number by which others can follow it. */
async function describeCommit(commit: DemoCommit, number: number, now: Date): Promise<string> {
  const { folder, author, daysAgo, message, branch = "main", follows } = commit;
  const email = `${author.split(" ")[0]!.toLowerCase()}@example.org`;
  const signature = `${author} <${email}> ${Math.round((now.getTime() - daysAgo * day) / 1000)} +0000`;
  return [
    `commit refs/heads/${branch}`,
    `mark :${number}`,
    `author ${signature}`,
    `committer ${signature}`,
    describeText(message),
    ...(follows ? [`from :${follows}`] : []),
    ...(await describeFiles(join(sources, folder))),
    "",
  ].join("\n");
}

/** A commit with one small file, and perhaps a folder's, the same here and on the remote. */
async function describeIdea(ref: string, adds: string | undefined, follows: number, now: Date): Promise<string> {
  const name = ref.slice(ref.lastIndexOf("/") + 1);
  return [
    `commit ${ref}`,
    `committer Theo Okafor <theo@example.org> ${Math.round((now.getTime() - 3 * day) / 1000)} +0000`,
    describeText(`An idea: ${name}`),
    `from :${follows}`,
    `M 100644 inline ideas/${name}.md`,
    describeText(`# ${name}\n`),
    ...(adds ? await describeFiles(join(sources, adds)) : []),
    "",
  ].join("\n");
}

async function describeFiles(folder: string): Promise<string[]> {
  const entries = await readdir(folder, { recursive: true, withFileTypes: true });
  const files = entries.filter((entry) => entry.isFile()).map(({ parentPath, name }) => join(parentPath, name));
  const descriptions = files.map(async (file) => {
    const path = relative(folder, file).replaceAll("\\", "/");
    return [`M 100644 inline ${path}`, describeText(await readFile(file, "utf8"))];
  });
  return (await Promise.all(descriptions)).flat();
}

const describeText = (text: string) => `data ${Buffer.byteLength(text)}\n${text}`;
