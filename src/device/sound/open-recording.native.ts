/*
 * Opens the phone's microphone as a stream of samples: permission first, then the audio mode, then
 * the stream. `stop` undoes the last two, and also serves when the stream fails to start.
 */
import { AudioModule, requestRecordingPermissionsAsync, setAudioModeAsync } from "expo-audio";
import type { OpenRecording } from "./microphone";
import { SPEECH_RATE } from "./speech-encoder";

export const openRecording: OpenRecording = async ({ onSamples, onEnd }) => {
  const { granted } = await requestRecordingPermissionsAsync();
  if (!granted) throw Object.assign(new Error("The microphone was refused."), { name: "NotAllowedError" });
  await setAudioModeAsync({ allowsRecording: true, playsInSilentMode: true });
  // The phone may give another rate than this.
  const stream = new AudioModule.AudioStream({ sampleRate: SPEECH_RATE, channels: 1, encoding: "float32" });
  let isStopped = false;
  stream.addListener("audioStreamBuffer", ({ data, sampleRate, channels }) => {
    const samples = new Float32Array(data);
    // Channels are interleaved, so with two of them the samples at 0, 2, 4 and so on are the first
    // channel.
    onSamples(channels === 1 ? samples : samples.filter((_, index) => index % channels === 0), sampleRate);
  });
  const stop = async () => {
    // Set before the stream stops, so that the status this causes is not reported as a lost
    // microphone.
    isStopped = true;
    stream.stop();
    stream.release();
    await setAudioModeAsync({ allowsRecording: false, playsInSilentMode: true });
  };
  try {
    await stream.start();
  } catch (error) {
    await stop();
    throw error;
  }
  stream.addListener("audioStreamStatus", ({ isStreaming }) => {
    if (!isStreaming && !isStopped) onEnd();
  });
  return { stop };
};
