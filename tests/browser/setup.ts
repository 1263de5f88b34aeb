/*
 * Runs before the browser tests: it finds the two browsers, builds both web pages and hands the
 * paths on, for tests to read with inject.
 */
import type { TestProject } from "vitest/node";
import { buildPages, pages } from "../../scripts/build-pages.ts";
import { findChromium, findHeadlessChromium } from "../../scripts/find-chromium.ts";

/**
 * Gives provide and inject the types of these keys.
 */
declare module "vitest" {
  export interface ProvidedContext {
    chromium: string;
    /** For tests that need a window. */
    windowedChromium: string;
    /** The folders of the web builds. */
    pages: { app: string; gallery: string };
  }
}

export default function setup(project: TestProject): void {
  project.provide("chromium", findHeadlessChromium());
  project.provide("windowedChromium", findChromium());
  buildPages("app");
  buildPages("gallery");
  project.provide("pages", pages);
}
