/*
 * Lists the applications on the PATH that can show a folder, and starts one of them with a folder
 * or file. A request is checked by its schema, matched to a target by id, and turned into
 * arguments by the target's describe. The program is looked up at each call, so one installed or
 * removed meanwhile is noticed.
 */
import { spawn } from "node:child_process";
import { access, constants } from "node:fs/promises";
import { delimiter, dirname, isAbsolute, join } from "node:path";
import { z } from "zod";
import { requireLocalFolder } from "../local-folder.ts";
import type { Commands } from "./command.ts";

const OpenInputSchema = z.object({
  editorId: z.string(),
  workspacePath: z.string().refine(isAbsolute),
  filePath: z.string().refine(isAbsolute).optional(),
  line: z.int().positive().optional(),
});
type OpenInput = z.infer<typeof OpenInputSchema>;

/**
 * The page gets the id, label, kind and icon. The program and its arguments stay here.
 */
interface Target {
  id: string;
  label: string;
  kind: "editor" | "file-manager";
  icon: { kind: "symbol"; name: string };
  program: string;
  describe: (input: OpenInput) => string[];
}

const managers: Partial<Record<NodeJS.Platform, string>> = { darwin: "open", win32: "explorer.exe" };

/** Shows a file in its folder. Not every file manager can select it there. */
function describeReveal(filePath: string): string[] {
  if (process.platform === "darwin") return ["-R", filePath];
  // Elsewhere the parent folder is opened: /a/b.ts gives /a.
  return [process.platform === "win32" ? `/select,${filePath}` : dirname(filePath)];
}

/** Paths are arguments of their own, and absolute: none can be taken for an option or a command. */
const targets: readonly Target[] = [
  {
    id: "vscode",
    label: "VS Code",
    kind: "editor",
    icon: { kind: "symbol", name: "editor" },
    program: "code",
    describe: ({ workspacePath, filePath, line }) =>
      filePath ? [workspacePath, "--goto", line ? `${filePath}:${line}` : filePath] : [workspacePath],
  },
  {
    id: "sublime",
    label: "Sublime Text",
    kind: "editor",
    icon: { kind: "symbol", name: "editor" },
    program: "subl",
    describe: ({ workspacePath, filePath, line }) =>
      filePath ? [workspacePath, line ? `${filePath}:${line}` : filePath] : [workspacePath],
  },
  {
    id: "files",
    label: "Files",
    kind: "file-manager",
    icon: { kind: "symbol", name: "folder" },
    program: managers[process.platform] ?? "xdg-open",
    describe: ({ workspacePath, filePath }) => (filePath ? describeReveal(filePath) : [workspacePath]),
  },
];

/**
 * Takes the first match in the order of the PATH, and gives undefined when there is none.
 */
async function findProgram(name: string): Promise<string | undefined> {
  for (const folder of (process.env["PATH"] ?? "").split(delimiter)) {
    const path = join(folder, name);
    const isThere = await access(path, constants.X_OK).then(
      () => true,
      () => false,
    );
    // An empty entry in the PATH would make the path relative to the current folder, so it is
    // passed over.
    if (folder && isThere) return path;
  }
  return undefined;
}

/** What of the machine's own applications can open a folder. */
export const openTargetCommands: Commands = {
  async list_open_targets() {
    const programs = await Promise.all(targets.map(({ program }) => findProgram(program)));
    return targets
      .filter((_, index) => programs[index])
      .map(({ id, label, kind, icon }) => ({ id, label, kind, icon }));
  },
  async open_target(args) {
    const input = OpenInputSchema.parse(args);
    const target = targets.find(({ id }) => id === input.editorId);
    const program = target && (await findProgram(target.program));
    if (!program) throw new Error("This application is not on this machine.");
    // A file manager that is handed a file may open it in another application, so the folder is
    // checked before anything starts.
    if (target.kind === "file-manager")
      await requireLocalFolder(input.filePath ? dirname(input.filePath) : input.workspacePath);
    // Settles when the program has started or failed to start, without waiting for its end.
    await new Promise<void>((resolve, reject) => {
      // No shell takes part, so each argument reaches the program as it is.
      const child = spawn(program, target.describe(input), { detached: true, stdio: "ignore" });
      child.on("error", reject).on("spawn", resolve);
      // Lets this process end while the application goes on.
      child.unref();
    });
  },
};
