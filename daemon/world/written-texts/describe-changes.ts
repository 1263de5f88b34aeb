import { git, TooMuchOutputError } from "../checkouts/git.ts";
import { notInSubmodules, parseDiff, readableDiff } from "../checkouts/parse-diff.ts";
import { isSecretFile } from "./is-secret-file.ts";

/** Of a diff, in bytes. With a larger one, only the names of the files are told. */
const largestDiff = 16_000_000;
/** In characters: of one file's diff that is shown, and of all together. */
const longestFile = 8000;
const mostShown = 24_000;
const listed = 200;

const statistics = ["--no-color", "--no-ext-diff", "--no-textconv", "--submodule=short", notInSubmodules];

/** The files that differ, with how much. `range` is for "git diff". */
export async function listChanges(cwd: string, ...range: string[]): Promise<string> {
  const options = [...statistics, "--stat=200,150", `--stat-count=${listed}`];
  return (await git(cwd, ["diff", ...options, ...range, "--"])).trimEnd();
}

/** For a model to read: all names, and the small changes whole. What may be a secret is only named. */
export async function describeChanges(cwd: string, ...range: string[]): Promise<string> {
  const options = [...readableDiff, "--no-relative"]; // A commit has everything, also beside the folder.
  const [names, diff] = await Promise.all([
    listChanges(cwd, ...range),
    git(cwd, ["diff", ...options, ...range, "--"], { mostOutput: largestDiff }).catch((error) => {
      if (error instanceof TooMuchOutputError) return "";
      throw error;
    }),
  ]);
  return `${names}\n\n${chooseSmallChanges(diff).join("\n")}`.trimEnd();
}

/** In their order. Where there is no room for all, the smaller ones are taken. */
function chooseSmallChanges(diff: string): string[] {
  const texts = `\n${diff.trimEnd()}`.split("\ndiff --git ").slice(1);
  const changes = parseDiff(diff).map(({ file: { path, oldPath = path } }, index) => {
    const text = `diff --git ${texts[index]}`;
    return { text, isOpen: !isSecretFile(path) && !isSecretFile(oldPath) && !text.includes("PRIVATE KEY-----") };
  });
  let room = mostShown;
  const fitting = changes
    .filter(({ text, isOpen }) => isOpen && text.length <= longestFile)
    .toSorted((one, other) => one.text.length - other.text.length)
    .filter(({ text }) => (room -= text.length) >= 0);
  return changes.filter((change) => fitting.includes(change)).map(({ text }) => text);
}
