/*
 * Gives one page four answers from its host in turn, and counts reloads after each.
 */
import { expect, test, vi } from "vitest";
import { goToNewerPage } from "./newer-page";

test("only where the host serves another page is this one loaded anew, and once", async () => {
  // The type keeps the script from being run, while `script[defer][src]` still finds it.
  document.head.innerHTML = '<script defer src="/main-1.js" type="text"></script>';
  const reload = vi.spyOn(window.location, "reload").mockImplementation(() => {});
  const counts: number[] = [];
  for (const served of [null, "/main-1.js", "/main-2.js", "/main-3.js"]) {
    vi.stubGlobal("fetch", async () => {
      if (served === null) throw new TypeError("Failed to fetch");
      return new Response(`<script src="${served}" defer>`);
    });
    await goToNewerPage();
    // A running total: the spy is not cleared between rounds.
    counts.push(reload.mock.calls.length);
  }
  expect(counts).toEqual([0, 0, 1, 1]);
});
