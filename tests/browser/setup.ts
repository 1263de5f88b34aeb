import type { TestProject } from "vitest/node";
import { buildPages, pages } from "../../scripts/build-pages.ts";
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
  buildPages("app");
  buildPages("gallery");
  project.provide("pages", pages);
}
