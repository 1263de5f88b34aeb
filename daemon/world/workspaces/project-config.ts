import { stat } from "node:fs/promises";
import { join } from "node:path";
import { dequal } from "dequal";
import { z } from "zod";
import { createSerialQueue } from "../../../src/base/serial-queue.ts";
import {
  normalizeLifecycleCommands,
  RuvakConfigRawSchema,
  RuvakConfigSchema,
  RuvakServicePortAllocationSchema,
  type ProjectConfigRpcError,
  type RuvakConfig,
  type RuvakConfigRaw,
  type RuvakConfigRevision,
} from "../../../src/protocol/project-config.ts";
import { findHead, git } from "../checkouts/git.ts";
import { replaceText } from "../files/file-version.ts";
import { findPlace } from "../files/inside.ts";
import { readTextFile } from "../text-file.ts";
import { editJson } from "./edit-json.ts";

type Failure = { ok: false; error: ProjectConfigRpcError };

const fileIn = (root: string) => join(root, "ruvak.json");
/** In bytes. A cloned project can have anything in place of its file. */
const longest = 1_000_000;
const readText = (root: string) => readTextFile(fileIn(root), longest);

async function readRevision(root: string): Promise<RuvakConfigRevision | null> {
  const found = await stat(fileIn(root)).catch(() => null);
  return found && { mtimeMs: found.mtimeMs, size: found.size };
}

interface ReadConfig {
  ok: true;
  config: RuvakConfigRaw | null;
  revision: RuvakConfigRevision | null;
  /** New worktrees begin with what is committed. Left out where there is no git. */
  hasUncommittedWorktreeSetupChanges?: boolean;
}
type WrittenConfig = ReadConfig & { config: RuvakConfigRaw; revision: RuvakConfigRevision };

/** Nulls when the project has no such file. */
export async function readProjectConfig(root: string, isGit: boolean): Promise<Failure | ReadConfig> {
  // In this order a change between the two makes the next write fail, rather than go over it.
  const revision = await readRevision(root);
  try {
    const text = await readText(root);
    const changes = isGit ? await compareSetup(root, text) : {};
    if (text === null) return { ok: true, config: null, revision: null, ...changes };
    return { ok: true, config: RuvakConfigRawSchema.parse(JSON.parse(text)), revision, ...changes };
  } catch {
    return { ok: false, error: { code: "invalid_project_config" } };
  }
}

async function compareSetup(root: string, text: string | null) {
  const head = await findHead(root);
  const show = ["show", `${head}:./ruvak.json`];
  const committed = head ? await git(root, show, { mostOutput: longest }).catch(() => null) : null;
  const [now, then] = [text, committed].map((each) => parseIfSound(each).worktree?.setup ?? []);
  return { hasUncommittedWorktreeSetupChanges: !dequal(now, then) };
}

/** Without anything where there is no file, or one that can't be read. */
function parseIfSound(text: string | null): RuvakConfig {
  try {
    return RuvakConfigSchema.parse(JSON.parse(text ?? "{}"));
  } catch {
    return {};
  }
}

/** Each as it stands in the file: a mistake in one must not take the others away. */
const WorktreeSchema = z.object({ worktree: z.record(z.string(), z.unknown()).optional() }).catch({});

/** What makes a new worktree ready for work, or what ends it. Throws when the file can't be read. */
export async function readWorktreeCommands(root: string, kind: "setup" | "teardown"): Promise<string[]> {
  const text = await readText(root);
  return normalizeLifecycleCommands(WorktreeSchema.parse(JSON.parse(text ?? "{}")).worktree?.[kind]);
}

const TerminalsSchema = z.array(z.object({ name: z.string().trim().min(1), command: z.string().trim().optional() }));

/** The terminals that a new worktree begins with, each with what runs in it. Throws when the file says something else. */
export async function readWorktreeTerminals(root: string): Promise<z.infer<typeof TerminalsSchema>> {
  const { worktree } = WorktreeSchema.parse(JSON.parse((await readText(root)) ?? "{}"));
  return TerminalsSchema.parse(worktree?.["terminals"] ?? []);
}

export interface ProjectScript {
  name: string;
  type: "script" | "service";
  command: string;
  /** Null: any that is free. */
  port: number | null;
}

/**
 * What the project offers to run, without scripts that have no command. Empty when the project's file can't be read.
 */
export async function readProjectScripts(root: string): Promise<ProjectScript[]> {
  const { scripts = {} } = parseIfSound(await readText(root).catch(() => null));
  return Object.entries(scripts).flatMap(([name, { type, command: given, port: wanted }]) => {
    // A list is the same as lines.
    const command = normalizeLifecycleCommands(given).join("\n");
    if (!command) return [];
    const port = typeof wanted === "string" ? Number(wanted) : wanted;
    const isPort = typeof port === "number" && Number.isInteger(port) && port > 0 && port < 65_536;
    return [{ name, type: type === "service" ? "service" : "script", command, port: isPort ? port : null }];
  });
}

/**
 * How the project chooses ports for its services: by a command, or from the first port to the last of a range. Throws when
 * it says something else.
 */
export async function readServicePorts(root: string): Promise<{ script?: string; range?: [number, number] }> {
  const { worktree } = WorktreeSchema.parse(JSON.parse((await readText(root)) ?? "{}"));
  const { data = {}, error } = RuvakServicePortAllocationSchema.optional().safeParse(worktree?.["servicePorts"]);
  if (error) throw new Error(`The servicePorts in ruvak.json can't be followed. ${error.issues[0]?.message}.`);
  const { portScript: script, range } = data;
  const [first, last] = range?.split("-").map(Number) ?? [];
  return { ...(script && { script }), ...(first && last && { range: [first, last] }) };
}

export type WrittenText = "title" | "branchName" | "commitMessage" | "pullRequest";

/** What the project wants of the texts that a model writes for it. */
export async function readWritingInstructions(root: string): Promise<Partial<Record<WrittenText, string>>> {
  const { metadataGeneration = {} } = parseIfSound(await readText(root).catch(() => null));
  const kinds = ["title", "branchName", "commitMessage", "pullRequest"] as const;
  return Object.fromEntries(kinds.map((kind) => [kind, metadataGeneration[kind]?.instructions?.trim()]));
}

/** One write at a time, so that no other one comes between the check and the write. */
const oneAfterAnother = createSerialQueue();

/** Changes the file where the configuration differs, if it is still what the editor began with. */
export function writeProjectConfig(
  root: string,
  isGit: boolean,
  config: RuvakConfigRaw,
  expected: RuvakConfigRevision | null,
): Promise<Failure | WrittenConfig> {
  return oneAfterAnother(async () => {
    const currentRevision = await readRevision(root);
    if (!dequal(currentRevision, expected)) {
      return { ok: false, error: { code: "stale_project_config", currentRevision } };
    }
    let before: string | null;
    let text: string;
    try {
      before = await readText(root);
      text = before === null ? `${JSON.stringify(config, null, 2)}\n` : editJson(before, config);
    } catch {
      return { ok: false, error: { code: "invalid_project_config" } };
    }
    try {
      // Where a link leads out of the project, it is not ours to write.
      if (text !== before) await replaceText(await findPlace(root, "ruvak.json"), text);
    } catch (error) {
      console.warn(`[Projects] ${fileIn(root)} could not be written.`, error);
      return { ok: false, error: { code: "write_failed" } };
    }
    const revision = await readRevision(root);
    if (!revision) return { ok: false, error: { code: "write_failed" } };
    return { ok: true, config, revision, ...(isGit && (await compareSetup(root, text))) };
  });
}
