import type { TestProject } from "vitest/node";
import { join } from "node:path";
import { dist } from "../../daemon/settings.ts";
import { buildWeb } from "../../scripts/build-app.ts";
import { findHeadlessChromium } from "../../scripts/find-chromium.ts";

declare module "vitest" {
  export interface ProvidedContext {
    chromium: string;
    /** The folders of the web builds. */
    pages: { app: string; gallery: string };
  }
}

export default function setup(project: TestProject): void {
  project.provide("chromium", findHeadlessChromium());
  const pages = { app: dist, gallery: join(dist, "../gallery") };
  buildWeb({ dist: pages.app });
  buildWeb({ dist: pages.gallery, routes: "src/gallery" });
  project.provide("pages", pages);
}
