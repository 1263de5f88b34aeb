import { mkdir, mkdtemp, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, test } from "vitest";
import { listSkills } from "./list-skills.ts";

test("a project's skills are found in both places, each name once, and what is no skill is left out", async () => {
  const cwd = await mkdtemp(join(tmpdir(), "ruvak-"));
  const files = {
    ".agents/skills/tidy/SKILL.md": '---\nname: tidy\ndescription: "Put things away"\n---\nFirst the plates.',
    ".claude/skills/tidy/SKILL.md": "---\ndescription: Put things away\n---",
    ".claude/skills/bake/SKILL.md": "Without a head",
    ".claude/skills/notes.md": "",
    ".claude/skills/wait/SKILL.md": `---\ndescription: a${" ".repeat(300_000)}b\n---`,
  };
  for (const [path, text] of Object.entries(files)) {
    await mkdir(join(cwd, path, ".."), { recursive: true });
    await writeFile(join(cwd, path), text);
  }
  const skills = await listSkills(cwd);
  expect(skills.map(({ name, description }) => [name, description])).toEqual([
    ["bake", ""],
    ["tidy", "Put things away"],
    ["wait", expect.stringMatching(/^a +b$/)],
  ]);
  expect(await listSkills(join(cwd, "nowhere"))).toEqual([]);
  await rm(cwd, { recursive: true });
});
