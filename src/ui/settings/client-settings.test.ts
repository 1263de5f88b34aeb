/*
 * Feeds stored records of many shapes to normalizeAppSettings and compares what comes out. Each
 * row of the table gives a name, a stored value and the fields to expect from it. The same body
 * then normalizes its own result a second time, so that every row also shows that complete
 * settings stay as they are. The last test looks at row items, where an older name and a newer one
 * can stand side by side.
 */
import { expect, test } from "vitest";
import { DEFAULT_CLIENT_SETTINGS, DEFAULT_CONTENT_FONT_SIZE, normalizeAppSettings } from "./client-settings";

/**
 * All choices off, so that a row can spread this and name just the one it expects to be on.
 */
const beside = { explorerFiles: false, diffs: false, chatFiles: false, diffFiles: false, subagents: false };

// Numbers are floored before they are clamped to their bounds: " 13.9 " gives 13, and "1e7" is ten
// million, which comes down to 1,000,000. A blank string, a flag or "12px" is no number and gives
// the default instead.
test.each([
  ["nothing but defaults from what is no record", [1], DEFAULT_CLIENT_SETTINGS],
  [
    "typed and out-of-range numbers",
    { codeFontSize: " 13.9 ", terminalScrollbackLines: "1e7" },
    { codeFontSize: 13, terminalScrollbackLines: 1_000_000 },
  ],
  [
    "no number from blanks, a flag or a unit",
    { codeFontSize: " ", terminalScrollbackLines: true, contentFontSize: "12px" },
    { codeFontSize: 12, terminalScrollbackLines: 10_000, contentFontSize: DEFAULT_CONTENT_FONT_SIZE },
  ],
  ["message text as large as the interface where it has no size", { uiBaseFontSize: 18 }, { contentFontSize: 18 }],
  ["the interface size of older versions", { uiFontSize: 20 }, { uiBaseFontSize: 18, contentFontSize: 18 }],
  ["the newer interface size before the older", { uiBaseFontSize: 12, uiFontSize: 20 }, { uiBaseFontSize: 12 }],
  [
    "a font's name without blanks",
    { uiFontFamily: " Inter ", monoFontFamily: "a;b" },
    { uiFontFamily: "Inter", monoFontFamily: "" },
  ],
  ["known themes only", { theme: "plugin", syntaxTheme: "constructor" }, { theme: "plugin", syntaxTheme: "one" }],
  ["the older names of the tool call detail", { toolCallDetailLevel: "concise" }, { toolCallDetailLevel: "overview" }],
  ["the older flag for tool calls", { compactToolCalls: true }, { toolCallDetailLevel: "overview" }],
  [
    "no older flag beside a level",
    { compactToolCalls: true, toolCallDetailLevel: "x" },
    { toolCallDetailLevel: "detailed" },
  ],
  [
    "a newer false before an older true",
    { openInSidePane: { explorerChanges: false, changesLinks: true } },
    { openInSidePane: beside },
  ],
  [
    "the oldest name where it is the only one",
    { openInSidePane: { changesLinks: true } },
    { openInSidePane: { ...beside, diffs: true } },
  ],
  [
    "no side pane at all where one part is unreadable",
    { openInSidePane: { diffs: "yes", chatFiles: true } },
    { openInSidePane: beside },
  ],
  [
    "where pull requests opened before",
    { openInSidePane: { pullRequests: true }, pullRequestOpenLocation: "x" },
    { pullRequestOpenLocation: "side" },
  ],
  ["checks that were hidden as a row item", { sidebarRowItems: { checks: false } }, { sidebarChecksDisplay: "none" }],
  [
    "a chosen checks display before that",
    { sidebarRowItems: { checks: false }, sidebarChecksDisplay: "icon" },
    { sidebarChecksDisplay: "icon" },
  ],
  [
    "no part of a broken order",
    { sidebarNavItems: [{ key: "a", visible: true }, { key: "b" }] },
    { sidebarNavItems: [] },
  ],
  ["what it does not know", { later: 1 }, { later: 1 }],
])("takes %s", (_, stored, expected) => {
  const settings = normalizeAppSettings(stored);
  // Compares only the fields that a row names, so the other settings may hold their defaults.
  expect(settings).toMatchObject(expected);
  // The first pass has filled in the newer fields, so the older rules must find nothing left to do
  // here.
  expect(normalizeAppSettings(settings)).toEqual(settings);
});

test("services follow the older scripts only while they have no value of their own", () => {
  // The unknown "later" has to survive inside the group too, not just at the top of the record.
  const { sidebarRowItems } = normalizeAppSettings({ sidebarRowItems: { scripts: false, later: 1 } });
  expect(sidebarRowItems).toMatchObject({ services: false, host: true, later: 1 });
  expect(normalizeAppSettings({ sidebarRowItems: { scripts: false, services: true } }).sidebarRowItems.services).toBe(
    true,
  );
});
