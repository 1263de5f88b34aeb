/*
 * Checks the pure parts of the combobox without rendering: which rows a query leaves and in what
 * order, which row is highlighted first, where the arrow keys lead, and what size the popover
 * gets.
 */
import { expect, test } from "vitest";
import { getNextActiveIndex, resolveInitialActiveIndex } from "./active-index";
import { buildVisibleComboboxOptions, orderVisibleComboboxOptions } from "./combobox-options";
import { buildDesktopFrameStyle } from "./desktop-frame-style";

const named = (...labels: string[]) => labels.map((label) => ({ id: label, label }));

/**
 * Gives the labels of the visible rows in order. Passing undefined for the options takes the three
 * default ones, and the fields of the last argument override the settings above them.
 */
const labels = (searchQuery: string, options = named("Domain", "main-feature", "Main"), more = {}) =>
  buildVisibleComboboxOptions({
    options,
    searchQuery,
    searchable: true,
    allowCustomValue: false,
    customValuePrefix: "Use",
    ...more,
  }).map(({ label }) => label);

test("ranks by name, then by label, and what only its description matches last", () => {
  expect(labels("main")).toEqual(["Main", "main-feature", "Domain"]);
  expect(labels("one", named("Beta one", "Alfa one"))).toEqual(["Alfa one", "Beta one"]);
  const described = [
    { id: "a", label: "A", description: "main" },
    ...named("xmxaxixn"),
    { id: "b", label: "B", description: "" },
  ];
  // Even scattered letters in a name come before an exact match in a description, whose tier is
  // raised by 99. B matches nowhere and drops out.
  expect(labels("main", described)).toEqual(["xmxaxixn", "A"]);
  expect(labels("  ")).toEqual(["Domain", "main-feature", "Main"]);
  // Where searching is off the query is treated as empty, so the options come back unranked.
  expect(labels("main", undefined, { searchable: false })).toEqual(["Domain", "main-feature", "Main"]);
});

test("offers the typed text as a value where no option has that name", () => {
  const custom = { allowCustomValue: true };
  // Matching ignores case and outer spaces; the offered label is trimmed too but keeps the
  // capitals as typed.
  expect(labels(" Dev ", undefined, custom)).toEqual(['Use "Dev"']);
  expect(labels(" Dev ", undefined, { ...custom, customValuePrefix: " " })).toEqual(["Dev"]);
  // An option already has this name once case is folded, so the text is not offered a second time.
  expect(labels(" MAIN ", undefined, custom)).toEqual(["Main", "main-feature", "Domain"]);
  expect(labels("  ", named("a"), custom)).toEqual(["a"]);
  expect(labels("dev", named("a"), { ...custom, searchable: false })).toEqual(["a"]);
});

test("highlights the current choice, and while searching the best match, wherever that stands", () => {
  const rows = named("a", "b", "c");
  expect(resolveInitialActiveIndex(rows, "below-search", "", "c")).toBe(2);
  // Ids are compared exactly: "C" is not found, and the first row is the fallback.
  expect(resolveInitialActiveIndex(rows, "below-search", "", "C")).toBe(0);
  // Turned over, the rows are c, b, a. The query makes the current choice "c" irrelevant, and the
  // best match is taken to be the last row, 3 - 1 = 2.
  expect(resolveInitialActiveIndex(orderVisibleComboboxOptions(rows, "above-search"), "above-search", "a", "c")).toBe(
    2,
  );
  expect(resolveInitialActiveIndex([], "above-search", "", "c")).toBe(-1);
});

// Columns are key, current row, number of rows and expected row. An index outside the list, such
// as -1 or 7 of 3, enters at the first row going down and at the last going up.
test.each([
  ["ArrowDown", 0, 3, 1],
  ["ArrowDown", 2, 3, 0],
  ["ArrowDown", -1, 3, 0],
  ["ArrowUp", 0, 3, 2],
  ["ArrowUp", -1, 3, 2],
  ["ArrowUp", 7, 3, 2],
  ["ArrowDown", 0, 0, -1],
] as const)("%s from row %i of %i goes to %i", (key, currentIndex, itemCount, next) => {
  expect(getNextActiveIndex({ currentIndex, itemCount, key })).toBe(next);
});

// Only the listed fields are compared. An anchor wider than 400 lifts both width limits, and a
// fixed height still yields to the room: 300 wanted with 250 available gives 250.
test.each([
  [{}, { minWidth: 200, maxWidth: 400, maxHeight: 400 }],
  [{ referenceWidth: 520 }, { minWidth: 520, maxWidth: 520 }],
  [
    { referenceWidth: 120, desktopMinWidth: 280, desktopLockWidth: true },
    { minWidth: 280, maxWidth: 280 },
  ],
  [{ availableHeight: 250 }, { maxHeight: 250 }],
  [{ availableHeight: 900 }, { maxHeight: 400 }],
  [
    { availableHeight: 900, desktopFixedHeight: 300 },
    { minHeight: 300, maxHeight: 300 },
  ],
  [
    { availableHeight: 250, desktopFixedHeight: 300 },
    { minHeight: 250, maxHeight: 250 },
  ],
])("a popover with %j gets %j", (frame, size) => {
  const base = { desktopLockWidth: false, desktopPositionStyle: {}, shouldHideDesktopContent: false };
  expect(buildDesktopFrameStyle({ ...base, ...frame })).toMatchObject(size);
});
