import { join } from "node:path";
import { z } from "zod";
import { forgeFromRemoteUrl } from "../../src/protocol/forge-links.ts";
import { ForgeSearchItemSchema, type ForgeSearchItem } from "../../src/protocol/pull-request-messages.ts";
import { findRemoteUrl } from "./checkouts/read-checkout.ts";
import { JsonFile } from "./json-file.ts";

/** What stands in for a forge: a file with everything that can be found there. Edit it to see how the app copes. */
const ForgeFileSchema = z.object({
  authState: z.enum(["authenticated", "unauthenticated", "cli_missing", "no_remote", "error"]),
  items: z.array(ForgeSearchItemSchema),
});
export type ForgeFile = z.infer<typeof ForgeFileSchema>;

interface ForgeSearch {
  cwd: string;
  query: string;
  limit?: number | undefined;
  kinds?: readonly ForgeSearchItem["kind"][] | undefined;
}

export class Forge {
  readonly #file: JsonFile<typeof ForgeFileSchema>;

  constructor(home: string) {
    this.#file = new JsonFile(join(home, "forge.json"), ForgeFileSchema);
  }

  write(file: ForgeFile): Promise<void> {
    return this.#file.write(file);
  }

  /** By number, or by words. Without a query, everything. */
  async search({ cwd, query, limit = 20, kinds }: ForgeSearch): Promise<ForgeFile & { error: string | null }> {
    const forge = forgeFromRemoteUrl(await findRemoteUrl(cwd));
    if (!forge) return { authState: "no_remote", items: [], error: null };
    const file = await this.#file.read();
    if (!file) return { authState: "cli_missing", items: [], error: null };
    const { authState, items } = file;
    if (authState !== "authenticated")
      return { authState, items: [], error: authState === "error" ? "The forge can't be reached." : null };
    const words = query.toLowerCase().replace(/^[!#]/, "").split(/\s+/).filter(Boolean);
    const isFound = ({ number, title, body }: ForgeSearchItem) =>
      words.every((word) => `${number}` === word || `${title}\n${body}`.toLowerCase().includes(word));
    const found = items.filter((item) => (!kinds || kinds.includes(item.kind)) && isFound(item));
    return { authState, items: found.slice(0, limit), error: null };
  }
}
