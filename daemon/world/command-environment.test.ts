import { delimiter, join } from "node:path";
import { expect, test } from "vitest";
import { readCommandEnvironment } from "./command-environment.ts";

const ownTools = join(import.meta.dirname, "../../node_modules/.bin");
const path = (...folders: string[]) => folders.join(delimiter);

test.each([
  [
    "by npm",
    { npm_execpath: "/npm", NODE: "/node", COLOR: "0" },
    ["/node_modules/.bin", "/npm/run-script/lib/node-gyp-bin"],
  ],
  ["without npm", {}, []],
])("the user's programs find the user's tools when the daemon was started %s", (_, more, npms) => {
  const PATH = path(ownTools, ...npms, "/home/me/node_modules/.bin", "/usr/bin");
  const NODE_ENV = "development";
  const NODE_COMPILE_CACHE = join(ownTools, "../.cache/node");
  expect(readCommandEnvironment({ ...more, NODE_ENV, NODE_COMPILE_CACHE, RUVAK_PORT: "1", PATH })).toEqual({
    NODE_ENV,
    PATH: path("/home/me/node_modules/.bin", "/usr/bin"),
  });
});
