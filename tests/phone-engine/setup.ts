import { spawnSync } from "node:child_process";
import { globSync } from "node:fs";
import { join } from "node:path";
import type { TestProject } from "vitest/node";
import { buildPhone } from "../../scripts/build-app.ts";

declare module "vitest" {
  export interface ProvidedContext {
    /** The phone's JavaScript engine, and the app for each phone. Null: there is no engine here. */
    phone: { engine: string; bundles: { ios: string; android: string } } | null;
  }
}

const dist = join(import.meta.dirname, "../../dist/phone");

export default function setup(project: TestProject): void {
  const engine = process.env["HERMES"] ?? "hermes";
  if (spawnSync(engine, ["--version"]).status !== 0) {
    console.log(
      "The phone app is not visited: HERMES names no engine. tests/phone-engine/README.md says how to get one.",
    );
    return project.provide("phone", null);
  }
  buildPhone({ dist });
  const bundleOf = (platform: string) =>
    join(dist, globSync(`_expo/static/js/${platform}/main-*.hbc`, { cwd: dist })[0]!);
  project.provide("phone", { engine, bundles: { ios: bundleOf("ios"), android: bundleOf("android") } });
}
