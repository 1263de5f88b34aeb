import { readdir, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { expect, test } from "vitest";
import { prepareLocalDaemon } from "../../tests/local-daemon.ts";

const local = prepareLocalDaemon();

test("skills that an older app kept are taken once, and never over later ones", async () => {
  const client = await local.connect();
  const selection = { mode: "custom" as const, skills: ["a"] };
  expect(await client.importLegacyAgentSkillsSelection(selection)).toMatchObject({ imported: true, selection });
  await local.restart();
  const again = await (await local.connect()).importLegacyAgentSkillsSelection({ mode: "all" });
  expect(again).toMatchObject({ imported: false, selection });
});

test("skills are installed, go only when somebody has confirmed it, and are there for the agents", async () => {
  const client = await local.connect();
  const all = { mode: "all" } as const;
  await client.saveAgentSkillsSelection(all);
  const { available, ops, state } = await client.getAgentSkillsStatus();
  expect([state, ops]).toEqual(["not-installed", available.map((name) => ({ kind: "add", name }))]);
  const folder = join(local.home, "skills");
  expect(await client.reconcileAgentSkills()).toMatchObject({ state: "up-to-date", installed: available });
  const { commands } = await client.listCommands("", { draftConfig: { provider: "scripted", cwd: local.home } });
  expect(commands.map(({ name }) => name)).toEqual(expect.arrayContaining(available));

  const [first = "", ...others] = available;
  await writeFile(join(folder, first, "SKILL.md"), "old");
  expect(await client.getAgentSkillsStatus()).toMatchObject({ state: "drift", ops: [{ kind: "update", name: first }] });

  const fewer = { mode: "custom" as const, skills: [first, "../../identity.json"] };
  const asked = await client.saveAgentSkillsSelection(fewer);
  expect(asked).toMatchObject({ confirmationRequired: { removals: others }, installed: available, selection: all });
  const saved = await client.saveAgentSkillsSelection(fewer, others);
  expect(saved).toMatchObject({ confirmationRequired: null, installed: [first], state: "up-to-date" });
  expect(await readdir(folder)).toEqual([first]);
  expect(await client.uninstallAgentSkills()).toMatchObject({ state: "not-installed", installed: [] });
});
