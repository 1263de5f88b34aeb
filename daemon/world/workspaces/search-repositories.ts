import { execFile } from "node:child_process";
import { promisify } from "node:util";
import { z } from "zod";
import type { GithubRepository } from "../../../src/protocol/project-messages.ts";
import { readCommandEnvironment } from "../command-environment.ts";

const execute = promisify(execFile);

const FoundSchema = z.array(
  z
    .object({
      id: z.string(),
      name: z.string(),
      fullName: z.string().optional(),
      nameWithOwner: z.string().optional(),
      description: z.string().nullable(),
      visibility: z
        .string()
        .toLowerCase()
        .pipe(z.enum(["public", "private", "internal"])),
      updatedAt: z.string(),
      url: z.string(),
    })
    .transform(({ fullName = "", nameWithOwner = fullName, url: cloneUrl, ...found }): GithubRepository => ({
      ...found,
      nameWithOwner,
      cloneUrl,
    })),
);

/** The tool's exit code when no account is signed in. */
const signInNeeded = 4;

/** Asks the forge's own command-line tool. Without a query it gives the user's own repositories. */
export async function searchRepositories(query: string, limit: number) {
  const shared = "id,name,description,visibility,updatedAt,url";
  const args = query.trim()
    ? ["search", "repos", "--json", `${shared},fullName`, "--limit", String(limit), "--", query.trim()]
    : ["repo", "list", "--json", `${shared},nameWithOwner`, "--limit", String(limit)];
  const nothing: GithubRepository[] = [];
  try {
    const { stdout } = await execute("gh", args, { env: readCommandEnvironment(), timeout: 20_000 });
    const repositories = FoundSchema.parse(JSON.parse(stdout));
    return { status: "success" as const, available: true as const, error: null, repositories };
  } catch (reason) {
    const { code, stderr, message } = reason as { code?: string | number; stderr?: string; message: string };
    if (code === "ENOENT") {
      const error = "Install the GitHub command-line tool on this host to search.";
      const answer = { status: "unavailable" as const, reason: "gh_missing" as const, available: false as const };
      return { ...answer, error, repositories: nothing };
    }
    const error = stderr?.trim() || message;
    if (code === signInNeeded) {
      return { status: "unauthenticated" as const, available: false as const, error, repositories: nothing };
    }
    return { status: "error" as const, available: true as const, error, repositories: nothing };
  }
}
