/*
 * Checks how input and output of the app's own tools become titled sections, and how nested values
 * become indented text. The read helper flattens each section to strings, so that one comparison
 * covers titles, labels and order.
 */
import { expect, test } from "vitest";
import { buildRuvakToolDetailSections, formatValue } from "./own-tool-detail-sections";

/** The sections as text: a title, then what stands below it. */
function read(toolName: string, input: unknown, output: unknown = null) {
  // Lets undefined through, which means a foreign tool, whereas an empty list means an own tool
  // with nothing to show.
  return buildRuvakToolDetailSections(toolName, input, output)?.map((section) => [
    section.title,
    ...(section.kind === "prose" ? [section.text] : section.fields.map(({ label, value }) => `${label}: ${value}`)),
  ]);
}

const text = (content: string) => ({ content: [{ type: "text", text: content }] });

test("a call reads as its prompt, its inputs in their order, and the results that matter", () => {
  // Title, agent and directory are expected in a set order, then the remaining inputs by name:
  // alpha before zeal, though zeal is given first.
  const input = { zeal: 1, cwd: "/w", initialPrompt: "Go", agentId: null, alpha: true, title: "T" };
  const output = text('{"cwd":"/w","extra":1,"agentId":"a"}');
  expect(read(" MCP__Ruvak__create_agent ", input, output)).toEqual([
    ["Prompt", "Go"],
    ["Details", "Title: T", "Agent: None", "Working directory: /w", "Alpha: Yes", "Zeal: 1"],
    ["Result", "Agent: a", "Working directory: /w"],
  ]);
  // An empty prompt gets no section, and a result of this tool that holds just an unlisted key
  // gets none either.
  expect(read("ruvak.create_agent", { initialPrompt: "" }, { extra: 1 })).toEqual([]);
});

// Structured content wins over the text beside it. The names constructor and toString exist on
// every plain object, so these cases prove that lookups don't pick up inherited members. An empty
// string shows nothing, an empty list shows "None".
test.each<[toolName: string, output: unknown, result: string[] | undefined]>([
  ["ruvak.list_agents", text("none there"), ["Value: none there"]],
  ["ruvak.list_agents", { ...text("old"), structuredContent: { includeArchived: false } }, ["Include archived: No"]],
  ["ruvak.constructor", { toString: "own" }, ["To string: own"]],
  ["ruvak.list_agents", "", undefined],
  ["ruvak.list_agents", [], ["Value: None"]],
])("%s that gives %j shows %j", (toolName, output, result) => {
  expect(read(toolName, {}, output)).toEqual(result ? [["Result", ...result]] : []);
});

// The same tool name under another server, or without one, is not enough.
test("other tools are left to be shown raw", () => {
  expect(read("mcp__github__create_agent", {})).toBeUndefined();
  expect(read("create_agent", {})).toBeUndefined();
});

test("what lies inside another value stands further in", () => {
  // The second bullet is indented by two blanks, while the first follows its label on the same
  // line.
  expect(formatValue({ model: "sonnet", some_labels: ["a", "b"], empty: {} })).toBe(
    "Model: sonnet\nSome labels: • a\n  • b\nEmpty: None",
  );
});
