import { stat, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { dequal } from "dequal";
import { createSerialQueue } from "../../../src/base/serial-queue.ts";
import {
  RuvakConfigRawSchema,
  RuvakConfigSchema,
  type ProjectConfigRpcError,
  type RuvakConfigRaw,
  type RuvakConfigRevision,
} from "../../../src/protocol/project-config.ts";
import { readTextFile } from "../text-file.ts";

type Failure = { ok: false; error: ProjectConfigRpcError };

const fileIn = (root: string) => join(root, "ruvak.json");

async function readRevision(root: string): Promise<RuvakConfigRevision | null> {
  const found = await stat(fileIn(root)).catch(() => null);
  return found && { mtimeMs: found.mtimeMs, size: found.size };
}

/** Nulls when the project has no such file. */
export async function readProjectConfig(
  root: string,
): Promise<Failure | { ok: true; config: RuvakConfigRaw | null; revision: RuvakConfigRevision | null }> {
  // In this order a change between the two makes the next write fail, rather than go over it.
  const revision = await readRevision(root);
  const text = await readTextFile(fileIn(root));
  if (text === null) return { ok: true, config: null, revision: null };
  try {
    return { ok: true, config: RuvakConfigRawSchema.parse(JSON.parse(text)), revision };
  } catch {
    return { ok: false, error: { code: "invalid_project_config" } };
  }
}

/** What makes a new worktree ready for work. Throws when the file can't be read. */
export async function readSetupCommands(root: string): Promise<string[]> {
  const text = await readTextFile(fileIn(root));
  return text === null ? [] : (RuvakConfigSchema.parse(JSON.parse(text)).worktree?.setup ?? []);
}

export interface ProjectScript {
  name: string;
  type: "script" | "service";
  command: string;
  /** Null: any that is free. */
  port: number | null;
}

/** What the project offers to run. Nothing when its file can't be read, and none without a command. */
export async function readProjectScripts(root: string): Promise<ProjectScript[]> {
  try {
    const { scripts = {} } = RuvakConfigSchema.parse(JSON.parse((await readTextFile(fileIn(root))) ?? "{}"));
    return Object.entries(scripts).flatMap(([name, { type, command, port }]) => {
      if (typeof command !== "string" || !command.trim()) return [];
      const isPort = typeof port === "number" && Number.isInteger(port) && port > 0 && port < 65_536;
      return [{ name, type: type === "service" ? "service" : "script", command, port: isPort ? port : null }];
    });
  } catch {
    return [];
  }
}

/** So that nobody writes between another's check and write. */
const oneAfterAnother = createSerialQueue();

/** Replaces the whole file, if it is still what the editor began with. */
export function writeProjectConfig(
  root: string,
  config: RuvakConfigRaw,
  expected: RuvakConfigRevision | null,
): Promise<Failure | { ok: true; config: RuvakConfigRaw; revision: RuvakConfigRevision }> {
  return oneAfterAnother(async () => {
    const currentRevision = await readRevision(root);
    if (!dequal(currentRevision, expected)) {
      return { ok: false, error: { code: "stale_project_config", currentRevision } };
    }
    const isWritten = await writeFile(fileIn(root), `${JSON.stringify(config, null, 2)}\n`).then(
      () => true,
      () => false,
    );
    const revision = isWritten ? await readRevision(root) : null;
    return revision ? { ok: true, config, revision } : { ok: false, error: { code: "write_failed" } };
  });
}
