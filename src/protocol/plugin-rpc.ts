import type { z } from "zod";

/** A method of a plugin's host side, as both of its sides know it. */
export interface PluginRpc<Input extends z.ZodType = z.ZodType, Output extends z.ZodType = z.ZodType> {
  name: string;
  input: Input;
  output: Output;
}

/** Brings the call to the plugin's host side, and its answer back. */
export type InvokePluginRpc = (method: string, input: unknown) => Promise<unknown>;

/** Fails with the validator's error when the input or the answer is not what the definition says. */
export async function callPluginRpc<Input extends z.ZodType, Output extends z.ZodType>(
  { name, input: inputSchema, output: outputSchema }: PluginRpc<Input, Output>,
  invoke: InvokePluginRpc,
  input: z.input<Input>,
): Promise<z.output<Output>> {
  return outputSchema.parseAsync(await invoke(name, await inputSchema.parseAsync(input)));
}
