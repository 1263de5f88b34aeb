// Turns text into speech, as the daemon's setting for that asks for it: text comes in, a WAV file goes out.
import { text } from "node:stream/consumers";
import { buildWavFile } from "../../src/base/wav-file.ts";
import { speak } from "./tones.ts";

process.stdout.write(buildWavFile(speak(await text(process.stdin), 24_000), 24_000));
