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
/** In bytes, of a skill's text. */
const longest = 1_000_000;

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
    const text = await readTextFile(resolve(cwd, path), longest).catch(() => null);
    if (text === null) return [];
    return [{ name, description: parseSkill(text).description, path }];
  });
  return (await Promise.all(skills)).flat();
}

/** What a skill is for, and what it has an agent do. */
export function parseSkill(text: string): { description: string; steps: string } {
  const [whole = "", head = ""] = /^---\r?\n(.*?)\r?\n---/s.exec(text) ?? [];
  const [, rest = ""] = /^description:([^]*)/m.exec(head) ?? [];
  const description = rest.trimStart().split("\n", 1)[0]!.trimEnd();
  return { description: description.replace(/^(["'])(.*)\1$/, "$2"), steps: text.slice(whole.length).trim() };
}
