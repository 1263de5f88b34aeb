import { dequal } from "dequal";
import type { RuvakConfigRaw, RuvakConfigRevision } from "@/protocol/project-config";
import { configToDraft, type MetadataPromptKey, type ProjectConfigDraft } from "./config-draft";
import type { ProjectScriptDraft } from "./script-draft";

/** A project's "ruvak.json" as it was read. */
export interface ConfigFile {
  config: RuvakConfigRaw;
  /** Null while there is no such file. */
  revision: RuvakConfigRevision | null;
}

export type ConfigField = "setupText" | "teardownText" | "scripts" | MetadataPromptKey;

/** What the person has made of the file so far. */
export interface EditedConfig {
  file: ConfigFile;
  draft: ProjectConfigDraft;
  /** Changed here, and meanwhile in the file too. */
  contested: ReadonlySet<ConfigField>;
}

export function openConfigFile(file: ConfigFile): EditedConfig {
  return { file, draft: configToDraft(file.config), contested: new Set() };
}

/** Takes over a newer version of the file, but for what the person has touched. */
export function followConfigFile(edited: EditedConfig, file: ConfigFile): EditedConfig {
  if (dequal(edited.file.revision, file.revision)) return edited;
  const { draft } = edited;
  const before = configToDraft(edited.file.config);
  const now = configToDraft(file.config);
  const contested = new Set(edited.contested);
  const follow = (field: ConfigField, mine: string, known: string, told: string): string => {
    if (mine === known || mine === told) contested.delete(field);
    else if (told !== known) contested.add(field);
    return mine === known ? told : mine;
  };
  const followPrompt = (key: MetadataPromptKey) =>
    follow(key, draft.metadataPrompts[key], before.metadataPrompts[key], now.metadataPrompts[key]);
  const scripts = followScripts(draft.scripts, before.scripts, now.scripts);
  if (scripts.areContested) contested.add("scripts");
  return {
    file,
    draft: {
      setupText: follow("setupText", draft.setupText, before.setupText, now.setupText),
      teardownText: follow("teardownText", draft.teardownText, before.teardownText, now.teardownText),
      scripts: scripts.scripts,
      metadataPrompts: {
        branchName: followPrompt("branchName"),
        commitMessage: followPrompt("commitMessage"),
        pullRequest: followPrompt("pullRequest"),
      },
    },
    contested,
  };
}

/** Gives up what was typed there for what the file has. */
export function takeFromFile({ file, draft, contested }: EditedConfig, field: ConfigField): EditedConfig {
  const { metadataPrompts, ...told } = configToDraft(file.config);
  const isPrompt = field in metadataPrompts;
  return {
    file,
    draft: isPrompt
      ? {
          ...draft,
          metadataPrompts: { ...draft.metadataPrompts, [field]: metadataPrompts[field as MetadataPromptKey] },
        }
      : { ...draft, [field]: told[field as keyof typeof told] },
    contested: new Set([...contested].filter((each) => each !== field)),
  };
}

type Scripts = readonly ProjectScriptDraft[];

const isSameScript = (one: ProjectScriptDraft | undefined, other: ProjectScriptDraft | undefined) =>
  one?.name === other?.name && one?.commandText === other?.commandText && one?.type === other?.type;

/** The same for each script. One that was removed, here or in the file, counts as changed there. */
function followScripts(drafts: Scripts, before: Scripts, now: Scripts): { scripts: Scripts; areContested: boolean } {
  const find = (scripts: Scripts, id: string) => scripts.find((script) => script.id === id);
  // A script that was added or renamed here is in the file by another id, if it was saved and the answer was missed.
  const mine = drafts.map((script) =>
    find(now, script.id)
      ? script
      : (now.find((told) => !find(drafts, told.id) && isSameScript(told, script)) ?? script),
  );
  let areContested = false;
  const follow = (id: string): ProjectScriptDraft | undefined => {
    const [edited, known, told] = [find(mine, id), find(before, id), find(now, id)];
    if (isSameScript(edited, known)) return told;
    if (!isSameScript(told, known) && !isSameScript(told, edited)) areContested = true;
    // What the form doesn't edit is as the file has it now.
    return edited && told ? { ...told, name: edited.name, commandText: edited.commandText, type: edited.type } : edited;
  };
  const ids = new Set([...now, ...mine].map(({ id }) => id));
  return { scripts: [...ids].flatMap((id) => follow(id) ?? []), areContested };
}
