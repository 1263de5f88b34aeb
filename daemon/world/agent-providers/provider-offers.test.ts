import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test, vi } from "vitest";
import { ProviderOffers } from "./provider-offers.ts";

const told = (name: string) => [{ name, description: "", argumentHint: "" }];
const namesOf = (all: ProviderOffers) =>
  ["cakes", "boats", "cars", undefined].map((project) => all.get("x", project).commands[0]?.name);

test("what agents offer in a project is kept for that, and shown elsewhere only until they were heard there", async () => {
  const home = await mkdtemp(join(tmpdir(), "ruvak-"));
  onTestFinished(() => rm(home, { recursive: true }));
  const offers = await ProviderOffers.open(home);
  const models = [{ id: "small", label: "Small" }];
  offers.learn("x", { models, commands: told("bake") }, "cakes");
  expect(offers.get("x", "boats").commands).toEqual(told("bake"));
  offers.learn("x", { commands: told("sail") }, "boats");
  expect(namesOf(offers)).toEqual(["bake", "sail", "sail", "sail"]);
  await vi.waitFor(async () => expect(namesOf(await ProviderOffers.open(home))).toEqual(namesOf(offers)));
  expect(offers.get("x", "boats").models).toEqual(models);
});
