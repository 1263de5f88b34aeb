import { join } from "node:path";

const run = (program: string) => `node ${JSON.stringify(join(import.meta.dirname, program))}`;

/** For a daemon that hears and speaks the language of tones. */
export const toneSpeech = { toText: run("listen.ts"), fromText: run("speak.ts") };
