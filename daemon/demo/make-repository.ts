import { appendFile, cp, mkdir, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { git } from "../world/checkouts/git.ts";
import { commits } from "./supper/commits.ts";

const day = 24 * 60 * 60 * 1000;
const sources = join(import.meta.dirname, "supper");

/** Makes the demo project in a new folder: a history, a remote that has most of it, a branch, and work in progress. */
export async function makeRepository(folder: string, now: Date): Promise<void> {
  await mkdir(folder, { recursive: true });
  const run = (...args: string[]) => git(folder, args);
  const commitAs = async (author: string, daysAgo: number, message: string) => {
    const date = new Date(now.getTime() - daysAgo * day).toISOString();
    const email = `${author.split(" ")[0]!.toLowerCase()}@example.org`;
    const who = { NAME: author, EMAIL: email, DATE: date };
    const signature = Object.entries(who).flatMap(([field, value]) => [
      [`GIT_AUTHOR_${field}`, value],
      [`GIT_COMMITTER_${field}`, value],
    ]);
    await run("add", "--all");
    await git(folder, ["commit", "--quiet", "--message", message], { env: Object.fromEntries(signature) });
  };

  await run("init", "--quiet", "--initial-branch", "main");
  // Whoever works here later may have no name of their own, or sign what they commit.
  for (const [key, value] of Object.entries({ name: "You", email: "you@example.org" })) {
    await run("config", `user.${key}`, value);
  }
  await run("config", "commit.gpgSign", "false");
  for (const { folder: changes, author, daysAgo, message } of commits) {
    await cp(join(sources, changes), folder, { recursive: true });
    await commitAs(author, daysAgo, message);
  }

  const remote = `${folder}.git`;
  await git(folder, ["init", "--quiet", "--bare", "--initial-branch", "main", remote]);
  await run("remote", "add", "origin", remote);
  await run("push", "--quiet", "origin", "HEAD~1:refs/heads/main");
  await run("branch", "--quiet", "--set-upstream-to", "origin/main");

  await run("switch", "--quiet", "--create", "round-up-tips", "HEAD~2");
  await writeFile(join(folder, "src/tip.js"), wholeEuros);
  await commitAs("Theo Okafor", 2.5, "Round tips up to whole euros");
  await run("switch", "--quiet", "main");

  await appendFile(join(folder, "README.md"), "\nReceipts are named after the evening, not after the restaurant.\n");
  await writeFile(
    join(folder, "receipts/sunday.txt"),
    "# Brunch, Ana paid\nPancakes  18.00  Ana, Ben\nCoffee     7.40  Ana, Ben\n",
  );
}

const wholeEuros = `/** The bill with a tip, rounded up to the next euro. */
export function addTip(total, percent) {
  const withTip = total + Math.round((total * percent) / 100);
  return Math.ceil(withTip / 100) * 100;
}
`;
