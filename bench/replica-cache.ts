import { join } from "node:path";
import { runnerImport } from "vite";
import type { Row } from "./row.ts";

const root = join(import.meta.dirname, "..");

/** The app's own modules run only behind a bundler, so they are measured as they are loaded. */
export async function replicaCache(): Promise<Row[]> {
  const { module } = await runnerImport<typeof import("./replica-cache-in-app.ts")>("./replica-cache-in-app.ts", {
    root: import.meta.dirname,
    configFile: false,
    logLevel: "error",
    resolve: { alias: { "@": join(root, "src") }, extensions: [".web.ts", ".ts", ".tsx"] },
  });
  return module.measure();
}
