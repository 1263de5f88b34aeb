import { mkdir, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { makeWorkspace, openWorkspace } from "../world/workspaces/make-workspace.ts";
import type { World } from "../world/world.ts";

const packing = `# What to pack

- Passports, tickets, the small first-aid kit
- One coat each: we never needed the second
- Chargers, and the adapter that Ben left in Lisbon
`;
const ideas = `# Where to next?

Porto in May, by train. Priya knows a place by the river. Ask Theo about the dog.
`;

/**
 * A project that is no git repository, without agents. Besides the folder itself it gets as many workspaces as are
 * wanted: they are plain folders, and so the cheapest that there are.
 */
export async function makeTrips(world: World, folder: string, more: number): Promise<void> {
  const trips = Array.from({ length: more }, (_, index) => join(folder, `trip-${index + 1}`));
  await mkdir(folder, { recursive: true });
  await Promise.all([
    writeFile(join(folder, "packing.md"), packing),
    writeFile(join(folder, "ideas.md"), ideas),
    ...trips.map((path) => mkdir(path)),
  ]);
  const { projectId } = await openWorkspace(world, folder);
  for (const path of trips) await makeWorkspace(world, { kind: "directory", path, projectId });
}
