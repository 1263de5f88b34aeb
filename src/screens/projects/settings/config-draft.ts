import { dequal } from "dequal";
import { isRecord } from "@/base/is-record";
import {
  RuvakMetadataGenerationSchema,
  type RuvakConfigRaw,
  type RuvakScriptEntryRaw,
} from "@/protocol/project-config";
import type { ProjectScriptDraft } from "./script-draft";

export const METADATA_PROMPT_KEYS = ["branchName", "commitMessage", "pullRequest"] as const;
export type MetadataPromptKey = (typeof METADATA_PROMPT_KEYS)[number];

/** What the form edits of a project's "ruvak.json": all of it as texts. */
export interface ProjectConfigDraft {
  setupText: string;
  teardownText: string;
  scripts: readonly ProjectScriptDraft[];
  metadataPrompts: Readonly<Record<MetadataPromptKey, string>>;
}

type Commands = string | string[];

export function configToDraft(config: RuvakConfigRaw): ProjectConfigDraft {
  const prompts = RuvakMetadataGenerationSchema.parse(config.metadataGeneration);
  const promptOf = (key: MetadataPromptKey) => prompts[key]?.instructions ?? "";
  return {
    setupText: commandsToText(config.worktree?.setup),
    teardownText: commandsToText(config.worktree?.teardown),
    scripts: Object.entries(config.scripts ?? {}).map(([name, entry]) => scriptToDraft(name, entry)),
    metadataPrompts: {
      branchName: promptOf("branchName"),
      commitMessage: promptOf("commitMessage"),
      pullRequest: promptOf("pullRequest"),
    },
  };
}

/** The whole file with the edits in it. What was not changed stays as it was, be it malformed. */
export function applyDraftToConfig({
  draft,
  base,
}: {
  draft: ProjectConfigDraft;
  base: RuvakConfigRaw;
}): RuvakConfigRaw {
  const { worktree } = base;
  const setup = textToCommands(draft.setupText, worktree?.setup);
  const teardown = textToCommands(draft.teardownText, worktree?.teardown);
  const scripts = Object.fromEntries(draft.scripts.map((script) => [script.name, draftToScript(script)]));
  const known = configToDraft(base).metadataPrompts;
  let metadata = base.metadataGeneration;
  for (const key of METADATA_PROMPT_KEYS) {
    const text = draft.metadataPrompts[key].trim() ? draft.metadataPrompts[key] : "";
    if (text === known[key] || !(text || known[key].trim())) continue;
    const prompts = isRecord(metadata) ? metadata : {};
    const prompt = isRecord(prompts[key]) ? prompts[key] : {};
    metadata = withField(prompts, key, withField(prompt, "instructions", text || undefined));
  }
  let config = withField(base, "worktree", withField(withField(worktree, "setup", setup), "teardown", teardown));
  if (draft.scripts.length > 0 || base.scripts) config = withField(config, "scripts", scripts);
  return withField(config, "metadataGeneration", metadata) ?? {};
}

/** Without a value the field goes, and a record that would be made for nothing does not come to be. */
function withField<Fields extends Record<string, unknown>>(
  record: Fields | undefined,
  name: string & keyof Fields,
  value: unknown,
): Fields | undefined {
  if (value !== undefined) return { ...record, [name]: value } as Fields;
  if (!record || !(name in record)) return record;
  return Object.fromEntries(Object.entries(record).filter(([key]) => key !== name)) as Fields;
}

const isTexts = (value: unknown): value is string[] =>
  Array.isArray(value) && value.every((each) => typeof each === "string");

function commandsToText(commands: unknown): string {
  if (typeof commands === "string") return commands;
  return isTexts(commands) ? commands.join("\n") : "";
}

/**
 * A text is run by one shell, so that "cd web" counts for the lines below it. In a list each command has a shell of its own:
 * it stays a list, and a command of several lines in it stays whole where it is left alone.
 */
function textToCommands(text: string, before: Commands | undefined): Commands | undefined {
  if (text === commandsToText(before)) return before;
  if (!text.trim()) return undefined;
  if (!Array.isArray(before)) return text;
  const lines = text.split("\n");
  const long = before.filter((command) => command.includes("\n")).map((command) => command.split("\n"));
  const commands: string[] = [];
  for (let at = 0; at < lines.length;) {
    const whole = long.find((command) => dequal(command, lines.slice(at, at + command.length))) ?? [lines[at]!];
    at += whole.length;
    if (whole.some((line) => line.trim())) commands.push(whole.join("\n"));
  }
  return commands;
}

function scriptToDraft(name: string, entry: RuvakScriptEntryRaw): ProjectScriptDraft {
  const { type, command, port } = entry;
  const isNamed = typeof port === "string" || typeof port === "number";
  return {
    id: `script-of-file-${name}`,
    name,
    commandText: commandsToText(command),
    commandOriginalKind: typeof command === "string" ? "text" : isTexts(command) ? "list" : "missing",
    type: typeof type === "string" ? type : "",
    portText: isNamed ? String(port) : "",
    rawEntry: entry,
  };
}

function draftToScript({ rawEntry, ...script }: ProjectScriptDraft): RuvakScriptEntryRaw {
  const before = scriptToDraft("", rawEntry);
  let entry: RuvakScriptEntryRaw = rawEntry;
  if (script.type !== before.type) entry = withField(entry, "type", script.type || undefined) ?? {};
  if (script.commandText === before.commandText) return entry;
  const isList = script.commandOriginalKind === "list";
  return {
    ...entry,
    command: isList ? textToCommands(script.commandText, rawEntry.command as string[]) : script.commandText,
  };
}
