import { findRef } from "../checkouts/branches.ts";
import { findBase } from "../checkouts/find-base.ts";
import { git } from "../checkouts/git.ts";
import type { RequestText } from "../forge/change-requests.ts";
import type { World } from "../world.ts";
import { listChanges } from "./describe-changes.ts";
import { findLatestProvider, findProjectRoot, joinParts, show, tellInstructions } from "./material.ts";

/** In milliseconds. */
const longestWait = 20_000;
const longestTitle = 150;
const longestBody = 10_000;
const mostLines = 200;
/** In characters, of what is told. */
const longestHistory = 12_000;
const longestTemplate = 8000;

/** As the forges look for them. Where there are several, the first one that a repository has. */
const templates = [
  ".github/pull_request_template.md",
  "pull_request_template.md",
  "docs/pull_request_template.md",
  ".gitlab/merge_request_templates/default.md",
  ".gitea/pull_request_template.md",
  ".forgejo/pull_request_template.md",
];

const task =
  "Write the title and the description of a pull request, for those who will review it. The first line is the title, of " +
  "at most 72 characters. After an empty line comes the description in Markdown: what changes and why, without " +
  "anything that can't be known from what you are shown.";

/** Adds what the request for a new pull request leaves open, as far as a model can say it. `ref` is what it asks to merge. */
export async function writeRequestText(
  world: World,
  cwd: string,
  { title, body, baseRef, ref }: RequestText & { baseRef?: string | undefined; ref: string },
): Promise<RequestText> {
  const wanted = { title: title?.trim() || undefined, body: body?.trim() ? body : undefined };
  if (wanted.title && wanted.body) return wanted;
  const written = await world.questions.ask({
    tell: () => describeBranch(cwd, { ref, baseRef, title: wanted.title }),
    provider: findLatestProvider(world, cwd),
    time: longestWait,
    read: readRequestText,
  });
  return { title: wanted.title ?? written?.title, body: wanted.body ?? written?.body };
}

async function describeBranch(
  cwd: string,
  { ref, baseRef, title }: { ref: string; baseRef: string | undefined; title: string | undefined },
): Promise<string> {
  const base = baseRef === undefined ? await findBase(cwd) : await findRef(cwd, baseRef);
  if (!base) throw new Error("There is no branch to compare with.");
  const commits = await git(cwd, ["log", "--no-merges", "--max-count=100", "--format=- %B", `${base}..${ref}`, "--"]);
  const template = await readTemplate(cwd);
  return joinParts(
    task,
    await tellInstructions(await findProjectRoot(cwd), "pullRequest"),
    template && `Fill in the repository's own form for the description:\n${show("template", template)}`,
    title && `The title is given: ${title}`,
    show("commits", commits.trimEnd().slice(0, longestHistory)),
    show("changes", await listChanges(cwd, `${base}...${ref}`)),
  );
}

async function readTemplate(cwd: string): Promise<string | undefined> {
  const paths = templates.map((path) => `:(top,icase)${path}`);
  const found = (await git(cwd, ["ls-files", "--full-name", "-z", "--", ...paths])).split("\0").filter(Boolean);
  const place = (path: string) => templates.indexOf(path.toLowerCase());
  const [path] = found.toSorted((one, other) => place(one) - place(other));
  if (!path) return undefined;
  // What is committed: a link in its place would lead anywhere.
  const text = await git(cwd, ["show", `HEAD:${path}`]).catch(() => "");
  return text.trim().slice(0, longestTemplate);
}

function readRequestText(words: string): Required<RequestText> {
  const [first = "", ...lines] = words.split("\n");
  const title = first.replace(/^(#+|title:)\s*/i, "").trim();
  const body = lines.join("\n").trim();
  if (!title || title.length > longestTitle || body.length > longestBody || lines.length > mostLines) {
    throw new Error("The answer has not the form of a title and a description.");
  }
  return { title, body };
}
