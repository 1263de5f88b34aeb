import { Microphone } from "./microphone";
import { openRecording } from "./open-recording";

let microphone: Microphone | undefined;

/** The device's microphone, which all of the app shares. Asking for it opens nothing. */
export const getMicrophone = () => (microphone ??= new Microphone(openRecording));
