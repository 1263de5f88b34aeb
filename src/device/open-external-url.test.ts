/*
 * Replaces `window` and the desktop shell with fakes, and checks which of them is given the
 * address.
 */
import { afterEach, expect, test, vi } from "vitest";
import { openExternalUrl } from "./open-external-url";

afterEach(() => vi.unstubAllGlobals());

test("a web address opens in a tab that cannot reach back, and nothing else opens", async () => {
  const open = vi.fn<() => void>();
  vi.stubGlobal("window", { open });
  for (const url of ["file:///etc/passwd", "javascript:alert(1)", "mailto:a@b.c", "docs/page", ""])
    await openExternalUrl(url);
  expect(open).not.toHaveBeenCalled();
  // The scheme counts in capitals too, and the address is passed on as it was written.
  await openExternalUrl("HTTPS://example.com/a");
  expect(open.mock.calls).toEqual([["HTTPS://example.com/a", "_blank", "noopener,noreferrer"]]);
});

test("the desktop shell opens it itself, and its failure reaches the caller", async () => {
  const open = vi.fn<() => void>();
  const openUrl = vi.fn<() => Promise<void>>().mockRejectedValue(new Error("no browser"));
  // There to show that a failing shell is not followed by a second try in a browser tab.
  vi.stubGlobal("window", { open });
  vi.stubGlobal("desktop", { platform: "linux", opener: { openUrl } });
  await expect(openExternalUrl("http://localhost")).rejects.toThrow("no browser");
  expect(open).not.toHaveBeenCalled();
});
