import { expect, test } from "vitest";
import { findReason, readLastLines } from "./last-words.ts";

const help = `Usage: tool [options]

Options:
  --acp       Start as a server. Fails with an error for unknown clients  [boolean]
  -h, --help  Show help`;

test.each([
  ["above its help", `Unknown argument: acpp\n\n${help}`, "Unknown argument: acpp", "Unknown argument: acpp"],
  ["below its help", `${help}\n\nNot enough arguments\nUnknown command: serve`, "Unknown command: serve", ""],
  ["nowhere", `  Tool 2\n${help}`, expect.stringContaining("help"), ""],
  ["in a log", "info: starting\nError: no model\n    at run", "Error: no model", expect.stringMatching(/^info.*run$/s)],
  [
    "above where its log lies",
    "npm error code EAI_AGAIN\nnpm error request to x failed\nnpm error A complete log of this run can be found in: y",
    "request to x failed",
    expect.stringMatching(/^npm.*y$/s),
  ],
  ["nowhere, without help", "Goodbye.", undefined, "Goodbye."],
])("finds why a program has ended: %s", (_place, output, reason, lines) => {
  expect(findReason(output)).toEqual(reason);
  expect(readLastLines(output)).toEqual(lines);
});
