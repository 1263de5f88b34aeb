import { join } from "node:path";
import { runnerImport } from "vite";
import type { Row } from "./row.ts";

const root = join(import.meta.dirname, "..");

/** Gives the `rows` of a file that measures the app's own modules: those run only behind a bundler. */
export async function inApp(file: string): Promise<Row[]> {
  const { module } = await runnerImport<{ rows: Row[] | Promise<Row[]> }>(file, {
    root: import.meta.dirname,
    configFile: false,
    logLevel: "error",
    resolve: { alias: { "@": join(root, "src") }, extensions: [".web.ts", ".ts", ".tsx"] },
  });
  return module.rows;
}
