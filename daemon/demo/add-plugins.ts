import { cp } from "node:fs/promises";
import { join } from "node:path";
import type { World } from "../world/world.ts";

const ids = ["paper", "todos"];

/** Two small plugins, as copies that a person can change and see change. */
export async function addPlugins({ config }: World, folder: string): Promise<void> {
  await cp(join(import.meta.dirname, "plugins"), folder, { recursive: true });
  const plugins = Object.fromEntries(ids.map((id) => [id, { source: "directory" as const, path: join(folder, id) }]));
  await config.apply({ pluginsEnabled: true, plugins: { ...config.value.plugins, ...plugins } });
}
