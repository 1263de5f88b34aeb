import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { dirname, join } from "node:path";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { earlierBuild, isMadeFrom, markBuild, replaceBuild } from "./builds.ts";

let dist: string;
beforeEach(() => {
  dist = join(mkdtempSync(join(tmpdir(), "ruvak-")), "web");
  vi.useFakeTimers({ toFake: ["Date"], now: new Date("2026-01-01") });
});
afterEach(() => {
  vi.useRealTimers();
  rmSync(dirname(dist), { recursive: true });
});

const piecesOf = (source: string) => `_expo/static/js/web/page-${source}.js`;

/** Makes a build with one piece, which is named after what it was made from. */
function build(source: string): void {
  const fresh = `${dist}.new`;
  const piece = join(fresh, piecesOf(source));
  mkdirSync(dirname(piece), { recursive: true });
  writeFileSync(piece, source);
  markBuild(fresh, source);
  replaceBuild(dist, fresh);
}

const listKept = (sources: string[]) => sources.filter((source) => existsSync(join(dist, piecesOf(source))));

test("pages find the pieces of their own build for a month after another has taken its place", () => {
  for (const [date, source] of [
    ["2026-01-01", "a"],
    ["2026-03-01", "b"],
    ["2026-03-20", "c"],
  ] as const) {
    vi.setSystemTime(new Date(date));
    build(source);
  }
  expect(listKept(["a", "b", "c"])).toEqual(["a", "b", "c"]);
  vi.setSystemTime(new Date("2026-04-02"));
  build("d");
  expect(listKept(["a", "b", "c", "d"])).toEqual(["b", "c", "d"]);
});

test("of whoever builds all day only the last builds are kept", () => {
  const sources = Array.from({ length: 20 }, (_, index) => `s${index}`);
  for (const source of sources) {
    vi.setSystemTime(Date.now() + 60_000);
    build(source);
  }
  expect(listKept(sources)).toEqual(sources.slice(-11));
});

test("the build before this one can come back, and keeps the pieces of the newer", () => {
  for (const source of ["a", "b"]) build(source);
  expect(isMadeFrom(earlierBuild(dist), "a")).toBe(true);
  replaceBuild(dist, earlierBuild(dist));
  expect([isMadeFrom(dist, "a"), isMadeFrom(earlierBuild(dist), "b")]).toEqual([true, true]);
  expect(readFileSync(join(dist, piecesOf("b")), "utf8")).toBe("b");
});
