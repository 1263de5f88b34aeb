import { delimiter, join } from "node:path";

/** The tools that the app is made of. Its start puts them first, Node among them. */
const ownTools = join(import.meta.dirname, "../../node_modules/.bin");
/** Where its Node keeps what it has made of the sources. */
const ownCache = join(import.meta.dirname, "../../node_modules/.cache/node");
/** The last of the folders that npm puts before the user's own, and what ends the names of the others. */
const endOfNpms = join("run-script", "lib", "node-gyp-bin");
const npmFolder = join("node_modules", ".bin");
const fromNpm = new Set(["INIT_CWD", "NODE", "COLOR"]);

/**
 * For the user's own programs: without what only the daemon and the command that started it should know. Their projects run
 * with the Node of this machine, and not with the app's.
 */
export function readCommandEnvironment(whole: NodeJS.ProcessEnv = process.env): NodeJS.ProcessEnv {
  const environment = { ...whole };
  const isStartedByNpm = whole["npm_execpath"] !== undefined;
  for (const [name, value = ""] of Object.entries(whole)) {
    if (/^(ruvak|npm)_/i.test(name) || (isStartedByNpm && fromNpm.has(name))) delete environment[name];
    else if (name === "NODE_COMPILE_CACHE" && value === ownCache) delete environment[name];
    else if (/^path$/i.test(name)) environment[name] = withoutTools(value);
  }
  return environment;
}

function withoutTools(path: string): string {
  const folders = path.split(delimiter);
  const end = folders.findLastIndex((folder) => folder.endsWith(endOfNpms));
  const isForeign = (folder: string, index: number) =>
    folder === ownTools || (index <= end && (index === end || folder.endsWith(npmFolder)));
  return folders.filter((folder, index) => !isForeign(folder, index)).join(delimiter);
}
