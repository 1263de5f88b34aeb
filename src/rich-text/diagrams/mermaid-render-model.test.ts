/*
 * Checks the render model as a pure state machine, and the filter that refuses sources before they
 * are drawn. Small builders make inputs and events, `run` folds them through the reducer, and most
 * cases start from one shared state in which a short beginning is drawn while a longer source is
 * pending. The filter is tested apart from the model, with sources that differ in small details.
 */
import { expect, test } from "vitest";
import {
  containsUnsafeMermaidSource,
  createMermaidRenderModel,
  getMermaidRenderRequest,
  reduceMermaidRenderModel,
  type MermaidRenderEvent,
  type MermaidRenderInput,
  type MermaidRenderModel,
} from "./mermaid-render-model";

const dimensions = { height: 10, width: 20 };

/**
 * `changes` is spread last and wins. An event carries a whole input, so whatever a case leaves out
 * falls back to these defaults, not to the state before.
 */
function input(source: string, changes: Partial<MermaidRenderInput> = {}): MermaidRenderInput {
  return { source, phase: "streaming", colorScheme: "dark", rejected: false, cached: null, ...changes };
}
const change = (source: string, changes?: Partial<MermaidRenderInput>): MermaidRenderEvent => ({
  type: "inputChanged",
  input: input(source, changes),
});
/**
 * Revision and source are given separately, so a case can pair an old revision with a text that
 * never belonged to it.
 */
const rendered = (revision: number, source: string, colorScheme: "light" | "dark" = "dark"): MermaidRenderEvent => ({
  type: "rendered",
  revision,
  source,
  colorScheme,
  dimensions,
});
const failed = (revision: number): MermaidRenderEvent => ({ type: "renderFailed", revision });

/** A diagram that streams in as "a", "ab", "abc", of which "a" has been drawn. */
const growing = run(createMermaidRenderModel(input("a")), rendered(1, "a"), change("ab"), change("abc"));

/**
 * A function declaration, because `growing` above calls it while the module loads; a `const` would
 * not be initialised yet.
 */
function run(state: MermaidRenderModel, ...events: MermaidRenderEvent[]): MermaidRenderModel {
  return events.reduce(reduceMermaidRenderModel, state);
}

test("the current source is asked for until it is drawn, fails or is refused", () => {
  // Each new source raised the revision: "a" is 1, "ab" 2 and "abc" 3.
  expect(getMermaidRenderRequest(growing)).toEqual({ revision: 3, source: "abc", colorScheme: "dark" });
  for (const event of [rendered(3, "abc"), failed(3), change("abcd", { rejected: true })])
    expect(getMermaidRenderRequest(run(growing, event))).toBeNull();
  // Revision 2 is no longer current, so its failure leaves revision 3 pending.
  expect(getMermaidRenderRequest(run(growing, failed(2)))).not.toBeNull();
});

// Each row holds a title, the source expected to be visible and the events after `growing`;
// undefined means that nothing is visible. In the refusal row that ends the text, the second "x"
// is not marked as rejected, yet the status stays "rejected": with source and colours unchanged,
// the reducer takes over the phase alone.
test.each<[string, string | undefined, MermaidRenderEvent[]]>([
  ["while it grows, the drawing of its beginning stays", "a", []],
  ["a longer beginning replaces a shorter one", "ab", [rendered(2, "ab")]],
  ["a shorter one does not replace a longer one", "ab", [rendered(2, "ab"), rendered(1, "a")]],
  ["nor does what is no beginning of it", "a", [rendered(2, "ax")]],
  ["nor a drawing in the other colours", "a", [rendered(3, "abc", "light")]],
  ["a failure does not take the beginning away", "a", [failed(3)]],
  ["nor does a refusal", "a", [change("abcd", { rejected: true })]],
  ["a failure at the end does", undefined, [change("abc", { phase: "complete" }), failed(3)]],
  ["so does the end after a failure", undefined, [failed(3), change("abc", { phase: "complete" })]],
  ["and the end after a refusal", undefined, [change("x", { rejected: true }), change("x", { phase: "complete" })]],
  ["at the end no beginning counts any more", "a", [change("abc", { phase: "complete" }), rendered(2, "ab")]],
  [
    "a known drawing shows at once",
    "abcd",
    [change("abcd", { cached: { source: "abcd", colorScheme: "dark", ...dimensions } })],
  ],
])("%s", (_, source, events) => {
  expect(run(growing, ...events).visible?.source).toBe(source);
});

test("nothing new leaves the very same state; another colour scheme is a new revision", () => {
  // `toBe` compares identity. The repeated drawing of "a" changes nothing because its length, 1,
  // does not exceed that of the visible one.
  for (const event of [change("abc"), failed(1), rendered(1, "a")])
    expect(reduceMermaidRenderModel(growing, event)).toBe(growing);
  expect(run(growing, change("abc", { colorScheme: "light" }))).toMatchObject({ revision: 4, status: "pending" });
});

// The pairs mark the borders of the filter: "config" counts as a key in the front matter, not
// inside a title or the diagram; "click" counts as a command, not before an arrow or in a journey;
// "JavaScript:" followed by a space passes in a label but not after an equals sign.
test.each([
  ["flowchart LR\n  a[click me] --> config", false],
  ["---\nconfig:\n  look: neo\n---\nflowchart LR", true],
  ['---\n{ "config" : { look: neo } }\n---\nflowchart LR', true],
  ['---\n"\\x63onfig": { look: neo }\n---\nflowchart LR', true],
  ["---\ntitle: Server configuration\n---\nflowchart LR", false],
  ["---\ntitle: A\n---\nflowchart LR\n  config", false],
  ["%%{init: {}}%%\nflowchart LR", true],
  ["%% a comment\nflowchart LR", false],
  ["flowchart LR\n  a; CLICK a call f()", true],
  ["flowchart LR\n  Click  --> A\n  click A href 'b'", true],
  ["flowchart LR\n  Click  --> A[JavaScript: the page]", false],
  ["journey\n  Click on pay: 5: Me", false],
  ["---\ntitle: A\n---\njourney\n  Click on pay: 5: Me", false],
  ['flowchart LR\n  a["<a href=JavaScript:f()>b</a>"]', true],
  ["flowchart LR\n  a[\"<a href='javascript: f()'>b</a>\"]", true],
])("%j is refused: %s", (source, isUnsafe) => {
  expect(containsUnsafeMermaidSource(source)).toBe(isUnsafe);
});
