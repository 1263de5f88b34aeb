import { join } from "node:path";

const quote = (part: string) => JSON.stringify(part);
const run = (program: string) => [process.execPath, join(import.meta.dirname, program)].map(quote).join(" ");

/** For a daemon that hears and speaks the language of tones. */
export const toneSpeech = { toText: run("listen.ts"), fromText: run("speak.ts") };
