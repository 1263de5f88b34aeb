import { i18n } from "@/i18n/i18n";
import type { RuvakScriptEntryRaw } from "@/protocol/project-config";

/** Marks a script that keeps running and gets a port. */
export const SERVICE_SCRIPT_TYPE = "service";

export interface ProjectScriptDraft {
  /** Goes by the name that it has in the file, so that it is known again in a newer version. */
  id: string;
  /** As it was typed. */
  name: string;
  commandText: string;
  /** How the file holds the command. */
  commandOriginalKind: "text" | "list" | "missing";
  /** Empty for a command that ends by itself. */
  type: string;
  /** The form does not edit the port: it can only be changed in the file. */
  portText: string;
  rawEntry: RuvakScriptEntryRaw;
}

export function addScriptDraft(scripts: readonly ProjectScriptDraft[]): ProjectScriptDraft {
  const taken = new Set(scripts.map(({ id }) => id));
  let time = Date.now();
  while (taken.has(`script-draft-new-${time}`)) time += 1;
  return {
    id: `script-draft-new-${time}`,
    name: "",
    commandText: "",
    commandOriginalKind: "missing",
    type: "",
    portText: "",
    rawEntry: {},
  };
}

export const isBlankScript = ({ name, commandText, type, portText }: ProjectScriptDraft) =>
  [name, commandText, type, portText].every((text) => text.trim() === "");

export function validateScript({ name, commandText }: Pick<ProjectScriptDraft, "name" | "commandText">) {
  const nameError = name.trim() ? undefined : i18n.t("settings.project.scripts.nameRequired");
  const commandError = commandText.trim() ? undefined : i18n.t("settings.project.scripts.commandRequired");
  return { hasErrors: Boolean(nameError ?? commandError), nameError, commandError };
}

/** The first name that two scripts have: the file could hold only one of them. */
export function findDoubleScriptName(scripts: readonly ProjectScriptDraft[]): string | undefined {
  const seen = new Set<string>();
  return scripts.find(({ name }) => seen.size === seen.add(name).size)?.name;
}

export function scriptHint({ type, portText, commandText }: ProjectScriptDraft): string {
  const port = portText && i18n.t("settings.project.scripts.port", { port: portText });
  return [type, port, commandText.split("\n")[0]].filter(Boolean).join(" · ");
}
