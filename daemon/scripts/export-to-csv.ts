/*
 * Plays a turn that adds a `--csv` flag to the demo project. It reads the code, asks for the
 * separator and the columns, and only then writes a module with its test and hooks both into
 * `src/supper.js` by three edits. A refusal or planning mode ends the turn before the first write.
 * The chosen separator goes into the source text of the module and of the test, and the last run
 * supplies the output that the closing message quotes.
 */
import type { Script } from "../world/agents/turn.ts";
import { edit, onlyPlanned, read, run, write } from "./tools.ts";

/**
 * Keyed by the labels of the first question. The values are pasted between double quotes in
 * generated source, so Tab is a backslash and a "t" here, and becomes a real tab only when the
 * written module is loaded.
 */
const separators = { Semicolon: ";", Comma: ",", Tab: "\\t" };

/**
 * Answers come back under `header`, so "Separator" and "Columns" have to match the keys that are
 * read further down.
 */
const questions = [
  {
    header: "Separator",
    question: "Which separator should the file have?",
    options: [
      { label: "Semicolon", description: "What spreadsheets expect where a comma stands in amounts" },
      { label: "Comma", description: "What most other programs expect" },
      { label: "Tab" },
    ],
  },
  {
    header: "Columns",
    question: "What should each line hold besides the name and the amount?",
    options: [{ label: "The dishes" }, { label: "Who paid the bill" }, { label: "The date" }],
    multiSelect: true,
    allowOther: true,
    placeholder: "Something else",
  },
];

/** Adds an export to the demo project, and asks first how it should look. */
export const exportToCsv: Script = async (turn) => {
  await turn.think(
    "An export is quickly written. What it has to look like depends on who opens it, and I can't know that.",
  );
  await Promise.all([read(turn, "src/supper.js"), read(turn, "src/settle.js")]);
  await turn.say("Two things I can't see from the code. How should the file look?");
  const answer = await turn.ask({
    kind: "question",
    name: "AskUserQuestion",
    title: "How should the file look?",
    input: { questions },
  });
  if (answer.behavior === "deny") {
    await turn.say("No hurry. I haven't changed anything; tell me when you know.");
    return;
  }
  // Comes after the questions, so they are asked in planning mode as well, but nothing is written.
  if (turn.isPlanning) return turn.say(onlyPlanned);
  // `Object(undefined)` is an empty object, so an allowed form without answers falls through to
  // the defaults.
  const answers = Object(answer.updatedInput?.["answers"]) as Record<string, string | undefined>;
  const chosen = answers["Separator"] ?? "Semicolon";
  // A label that isn't in the table gives a semicolon, as no answer does.
  const separator = Object.entries(separators).find(([label]) => label === chosen)?.[1] ?? ";";
  await write(turn, "src/csv.js", csvModule(separator));
  await write(turn, "test/csv.test.js", csvTest(separator));
  // The old loop becomes the `else` branch, so the output without the flag stays as it was.
  await edit(
    turn,
    "src/supper.js",
    "for (const [name, share] of shares)",
    "if (values.csv) console.log(toCsv(shares));\nelse for (const [name, share] of shares)",
  );
  // Declares the flag that the edit before reads as `values.csv`.
  await edit(turn, "src/supper.js", 'paid: { type: "string" }', 'paid: { type: "string" }, csv: { type: "boolean" }');
  // The old text is just the start of the import line, and the new text ends with the same words,
  // so whatever else is imported there stays.
  await edit(
    turn,
    "src/supper.js",
    "import { formatAmount",
    'import { toCsv } from "./csv.js";\nimport { formatAmount',
  );
  const { output } = await run(turn, "node src/supper.js receipts/friday.txt --csv");
  // The module writes only name and amount, so the wished-for columns are named here and not
  // added.
  const more = answers["Columns"] ? `\n\nStill to come, as you asked: ${answers["Columns"].toLowerCase()}.` : "";
  await turn.say(`\`--csv\` now prints one line a person:\n\n\`\`\`csv\n${output.trim()}\n\`\`\`${more}`);
};

/**
 * The doubled backslash leaves `\n` as an escape in the written file. A share of 950 cents becomes
 * "9.50".
 */
const csvModule = (separator: string) => `/** One line a person, for spreadsheets. */
export function toCsv(shares) {
  return [...shares].map(([name, share]) => [name, (share / 100).toFixed(2)].join("${separator}")).join("\\n");
}
`;

/**
 * Takes the same separator as the module, so the two agree: with a semicolon the test expects
 * "Ana;9.50".
 */
const csvTest = (separator: string) => `import assert from "node:assert/strict";
import { test } from "node:test";
import { toCsv } from "../src/csv.js";

test("one line a person", () => {
  assert.equal(toCsv(new Map([["Ana", 950]])), "Ana${separator}9.50");
});
`;
