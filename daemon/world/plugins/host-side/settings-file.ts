/*
 * Keeps a plugin's settings in a JSON file with a revision that grows by one with each save.
 * Reading and writing go through one serial queue, so no write comes between another's look at the
 * revision and its save. What lies in the file is checked against the plugin's schema whenever it
 * is read, since the schema may have changed since.
 */
import { z } from "zod";
import { toErrorMessage } from "../../../../src/base/error-message.ts";
import { createSerialQueue } from "../../../../src/base/serial-queue.ts";
import type { PluginSettingsDefinition } from "../../../../src/protocol/plugin-sdk.ts";
import type { SettingsReadResult, SettingsWriteResult } from "../../../../src/protocol/plugin-settings.ts";
import { JsonFile } from "../../json-file.ts";

/**
 * Checks only the frame around the values; the plugin's own schema judges them later, so that
 * unfit ones can be reported as invalid with their revision.
 */
const RecordSchema = z.object({ revision: z.int(), values: z.json() });

const toMessage = (error: unknown) =>
  error instanceof z.ZodError ? error.issues.map(({ message }) => message).join("\n") : toErrorMessage(error);

/** Settings of a plugin, on the disk. Each change is based on a revision, and refused when there is a newer one. */
export class SettingsFile<Schema extends z.ZodType> {
  readonly #file: JsonFile<typeof RecordSchema>;
  readonly #schema: Schema;
  readonly #defaults: z.input<Schema>;
  readonly #onChange: () => void;
  readonly #oneAfterAnother = createSerialQueue();

  constructor(
    path: string,
    { schema }: PluginSettingsDefinition<Schema>,
    defaults: z.input<Schema>,
    onChange: () => void,
  ) {
    this.#file = new JsonFile(path, RecordSchema);
    this.#schema = schema;
    this.#defaults = defaults;
    this.#onChange = onChange;
  }

  async #read(): Promise<z.infer<typeof RecordSchema>> {
    // Defaults stand in at revision 0 without being saved, so a first write must be based on "0".
    return (await this.#file.readIfSound()) ?? { revision: 0, values: z.json().parse(this.#defaults) };
  }

  /** As the plugin itself uses them: without any, or with some that its schema refuses, it has its defaults. */
  async readValues(): Promise<z.output<Schema>> {
    const { values } = await this.#oneAfterAnother(() => this.#read());
    const parsed = await this.#schema.safeParseAsync(values);
    return parsed.success ? parsed.data : this.#schema.parseAsync(this.#defaults);
  }

  read(): Promise<SettingsReadResult> {
    return this.#oneAfterAnother(async () => {
      const { revision, values } = await this.#read();
      const parsed = await this.#schema.safeParseAsync(values);
      // Gives the values as they were stored, not what the schema makes of them, as they are what
      // a client sends back to `write`.
      return parsed.success
        ? { status: "ready", revision: String(revision), values }
        : { status: "invalid", revision: String(revision), error: toMessage(parsed.error) };
    });
  }

  /** Without values it is the defaults that are saved. */
  write(base: string, changed?: unknown): Promise<SettingsWriteResult> {
    return this.#oneAfterAnother(async () => {
      const { revision } = await this.#read();
      // When two clients both loaded revision 3, the first save makes it 4, and the second, still
      // based on "3", is refused.
      if (base !== String(revision)) {
        return { status: "conflict", error: "These settings have been changed meanwhile. Load them again first." };
      }
      // Values must be plain JSON before the schema sees them, because they have to survive the
      // file.
      const values = z.json().safeParse(changed === undefined ? this.#defaults : changed);
      const checked = values.success ? await this.#schema.safeParseAsync(values.data) : values;
      if (!values.success || !checked.success) return { status: "invalid", error: toMessage(checked.error) };
      // Saves the input and not the schema's output: a schema that transforms values would
      // otherwise be applied again to its own result at the next reading.
      const record = { revision: revision + 1, values: values.data };
      await this.#file.write(record);
      // Comes after the write, so a failed one announces nothing, and whoever reads on this news
      // finds the new values.
      this.#onChange();
      return { status: "saved", revision: String(record.revision), values: record.values };
    });
  }
}
