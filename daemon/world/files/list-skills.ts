import { readdir } from "node:fs/promises";
import { resolve } from "node:path";
import { readTextFile } from "../text-file.ts";

export interface Skill {
  name: string;
  description: string;
  /** From the folder that the agent works in. */
  path: string;
}

/** Where agents look for skills, below the folder that they work in. */
const places = [".agents/skills", ".claude/skills"];

/** The skills that a project brings along, and those in the host's own folder, each under its name once. */
export async function listSkills(cwd: string, ownFolder?: string): Promise<Skill[]> {
  const all = ownFolder === undefined ? places : [ownFolder, ...places];
  const found = await Promise.all(all.map((place) => readPlace(cwd, place)));
  const byName = new Map(found.flat().map((skill) => [skill.name, skill]));
  return [...byName.values()].toSorted((one, other) => one.name.localeCompare(other.name));
}

async function readPlace(cwd: string, place: string): Promise<Skill[]> {
  const folders = await readdir(resolve(cwd, place)).catch(() => []);
  const skills = folders.map(async (name): Promise<Skill[]> => {
    const path = `${place}/${name}/SKILL.md`;
    const text = await readTextFile(resolve(cwd, path)).catch(() => null);
    if (text === null) return [];
    const [, head = ""] = /^---\r?\n(.*?)\r?\n---/s.exec(text) ?? [];
    const [, description = ""] = /^description:\s*(.*?)\s*$/m.exec(head) ?? [];
    return [{ name, description: description.replace(/^(["'])(.*)\1$/, "$2"), path }];
  });
  return (await Promise.all(skills)).flat();
}
