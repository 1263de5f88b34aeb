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
