/*
 * Reads `plugin.json` from a plugin's folder and checks it against a schema, so that a caller gets
 * either a typed manifest or an error whose message says what is wrong.
 */
import { join } from "node:path";
import { z } from "zod";
import { PluginIdSchema, PluginRequirementsSchema } from "../../../src/protocol/plugin-records.ts";
import { readRealFile } from "../files/real-file.ts";

export const manifestName = "plugin.json";

const ManifestSchema = z.object({
  id: PluginIdSchema,
  description: z.string().optional(),
  requirements: PluginRequirementsSchema.optional(),
  /** The file whose code runs in the app. */
  client: z.string().min(1).optional(),
  /** The file whose code runs here. */
  host: z.string().min(1).optional(),
});
export type PluginManifest = z.infer<typeof ManifestSchema>;

/** What a plugin's folder says of itself. */
export async function readManifest(folder: string): Promise<PluginManifest> {
  const text = await readRealFile(join(folder, manifestName)).catch((error: NodeJS.ErrnoException) => {
    // Both codes mean that no manifest lies there; ENOTDIR comes when `folder` is itself a file.
    // Any other error goes on as it is.
    if (error.code !== "ENOENT" && error.code !== "ENOTDIR") throw error;
    throw new Error(`There is no plugin in ${folder}: it has no ${manifestName}.`);
  });
  try {
    return ManifestSchema.parse(JSON.parse(text.toString()));
  } catch (error) {
    // Broken JSON gives a plain SyntaxError, whose message will do.
    const reason = error instanceof z.ZodError ? z.prettifyError(error) : (error as Error).message;
    throw new Error(`The plugin's ${manifestName} can't be used: ${reason}`, { cause: error });
  }
}
