import { realpath } from "node:fs/promises";
import { createRequire } from "node:module";
import { dirname, extname, relative, resolve, sep } from "node:path";
import type { PluginObj } from "@babel/core";
import { findInside } from "../files/inside.ts";
import { readRealFile } from "../files/real-file.ts";

interface Bundle {
  code: string;
  /** The files that it was made of. */
  files: readonly string[];
}

interface Module {
  code: string;
  /** What it imports from beside itself, and under which name that lies in the bundle. */
  links: Record<string, string>;
}

/** Puts a function around the modules that takes the app's own `require`, and gives back what the first one exports. */
const runtime = `(function (require) {
  var made = {};
  function load(name) {
    if (made[name]) return made[name].exports;
    var module = (made[name] = { exports: {} });
    var links = modules[name][0];
    modules[name][1](
      function (wanted) {
        return Object.prototype.hasOwnProperty.call(links, wanted) ? load(links[wanted]) : require(wanted);
      },
      module,
      module.exports,
    );
    return module.exports;
  }
`;

/**
 * Makes one script of a plugin's code for the app. Phones run scripts with an engine that knows no variables of a
 * block: a function made in a loop would see the last item, without any error. So such variables are rewritten here.
 */
export async function makeBundle(folder: string, entry: string): Promise<Bundle> {
  const root = await realpath(folder);
  const files: string[] = [];
  const modules = new Map<string, Module>();

  async function add(path: string): Promise<string> {
    // Watched also when it is missing: it may be written next.
    files.push(path);
    const name = relative(root, await findInside(root, path))
      .split(sep)
      .join("/");
    if (modules.has(name)) return name;
    const module: Module = { code: "", links: {} };
    modules.set(name, module);
    const { code, imports } = await transform((await readRealFile(path)).toString(), root, name);
    module.code = code;
    for (const wanted of imports) {
      if (/^\.{1,2}\//.test(wanted)) module.links[wanted] = await add(resolve(dirname(path), wanted));
    }
    return name;
  }

  try {
    const first = await add(resolve(root, entry));
    const parts = [...modules].map(
      ([name, { code, links }]) =>
        `${JSON.stringify(name)}: [${JSON.stringify(links)}, function (require, module, exports) {\n${code}\n}]`,
    );
    const code = `${runtime}  var modules = {\n${parts.join(",\n")}\n};\n  return load(${JSON.stringify(first)});\n})`;
    return { code, files };
  } catch (error) {
    throw new BundleError(error, files);
  }
}

/** Says which files to look at again before another try. */
export class BundleError extends Error {
  readonly files: readonly string[];

  constructor(cause: unknown, files: readonly string[]) {
    super(cause instanceof Error ? cause.message : String(cause), { cause });
    this.files = files;
  }
}

const require = createRequire(import.meta.url);
const findPlugin = (name: string) => require.resolve(`@babel/plugin-transform-${name}`);

async function transform(source: string, root: string, name: string): Promise<{ code: string; imports: string[] }> {
  if (extname(name) === ".json")
    return { code: `module.exports = ${JSON.stringify(JSON.parse(source))};`, imports: [] };
  const { transformAsync } = await import("@babel/core"); // Loaded late, since few daemons have plugins.
  const imports: string[] = [];
  const result = await transformAsync(source, {
    // Error messages name the file by these two.
    cwd: root,
    filename: name,
    // Settings that lie in the plugin's folder could be programs.
    configFile: false,
    babelrc: false,
    browserslistConfigFile: false,
    sourceType: "module",
    compact: false,
    plugins: [
      () => readModule(imports),
      [findPlugin("react-jsx"), { runtime: "automatic" }],
      findPlugin("modules-commonjs"),
      findPlugin("block-scoping"),
    ],
  });
  return { code: result?.code ?? "", imports };
}

/** Collects what a module imports, and refuses here already what phones can't run. */
function readModule(imports: string[]): PluginObj {
  return {
    visitor: {
      ImportDeclaration: ({ node }) => void imports.push(node.source.value),
      ExportAllDeclaration: ({ node }) => void imports.push(node.source.value),
      ExportNamedDeclaration({ node }) {
        if (node.source) imports.push(node.source.value);
      },
      Import(path) {
        throw path.buildCodeFrameError("import() does not work on phones. Import at the top of the file.");
      },
      Function(path) {
        if (path.node.async && path.node.generator)
          throw path.buildCodeFrameError("Asynchronous generators do not work on phones.");
      },
      ForOfStatement(path) {
        if (path.node.await) throw path.buildCodeFrameError("for await does not work on phones.");
      },
    },
  };
}
