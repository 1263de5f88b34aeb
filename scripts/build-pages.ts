import { join } from "node:path";
import { dist } from "../daemon/settings.ts";
import { buildWeb } from "./build-app.ts";

/** Where the tests find the app's pages, and those that show its controls. */
export const pages = { app: dist, gallery: join(dist, "../gallery") };

export function buildPages(name: keyof typeof pages): void {
  buildWeb({ dist: pages[name], routes: name === "gallery" ? "src/gallery" : "src/routes" });
}

if (import.meta.main) buildPages(process.argv[2] === "gallery" ? "gallery" : "app");
