// Turns speech into text, as the daemon's setting for that asks for it: a WAV file comes in, text goes out.
import { buffer } from "node:stream/consumers";
import { listen } from "./tones.ts";

const file = await buffer(process.stdin);
process.stdout.write(listen(file.subarray(44), file.readUInt32LE(24)));
