import {
  DictationStreamSender,
  type DictationStreamClient,
} from "../src/composer/dictation/dictation-stream-sender.ts";
import { AssistantPlayback } from "../src/host-runtime/voice/assistant-playback.ts";
import { VoiceRuntime } from "../src/host-runtime/voice/voice-runtime.ts";
import type { Row } from "./row.ts";

/** Whatever else the machine does only adds to the time. */
async function leastTimeOf(work: () => Promise<unknown>, rounds: number): Promise<number> {
  // Any first time is less than this; with no rounds at all, Infinity is what comes back.
  let least = Infinity;
  for (let round = 0; round < rounds; round += 1) {
    const start = performance.now();
    await work();
    least = Math.min(least, performance.now() - start);
  }
  return least;
}

/** Takes each segment at once, and says so. */
function createListeningHost(): DictationStreamClient {
  const listeners = new Set<Parameters<DictationStreamClient["subscribeRawMessages"]>[0]>();
  return {
    isConnected: true,
    subscribeRawMessages(listener) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    startDictationStream: async () => {},
    // The acknowledgement comes within the call that sends the chunk, so the sender must cope with
    // hearing it before that call returns.
    sendDictationStreamChunk(dictationId, ackSeq) {
      for (const tell of listeners) tell({ type: "dictation_stream_ack", payload: { dictationId, ackSeq } });
    },
    finishDictationStream: async (dictationId) => ({ dictationId, text: "" }),
    cancelDictationStream: () => {},
  };
}

/** A recording that was made without a connection, or has to go out again. */
const replay = (segmentCount: number) => async () => {
  // Without a client the segments can only pile up, so setClient below meets the whole backlog at
  // once.
  const sender = new DictationStreamSender({ client: null, format: "audio/pcm" });
  for (let seq = 0; seq < segmentCount; seq += 1) sender.enqueueSegment("AAAA");
  sender.setClient(createListeningHost());
  // Waiting for the finish puts the whole resending into the measured time.
  await sender.finish(sender.getFinalSeq());
  sender.dispose();
};

const playAnswer = (pieceCount: number) => () =>
  new Promise<void>((resolve) => {
    // The promise settles through onFinished alone, so a playback that never finishes would hang
    // the measurement. As play resolves at once, the time is that of the bookkeeping between
    // pieces.
    const playback = new AssistantPlayback({
      shouldPlay: () => true,
      play: async () => {},
      onStarted: () => {},
      onFinished: resolve,
      onPlayed: () => {},
    });
    for (let chunkIndex = 0; chunkIndex < pieceCount; chunkIndex += 1) {
      // With 4000 pieces this is true for index 3999 alone.
      const isLastChunk = chunkIndex === pieceCount - 1;
      playback.take({
        id: `${chunkIndex}`,
        groupId: "g",
        chunkIndex,
        isLastChunk,
        audio: "AAAA",
        format: "pcm",
        isVoiceMode: true,
      });
    }
  });

const ready = async () => {};

/** How often the listeners to the conversation are called, without those to its meters. */
async function countNews(levelCount: number): Promise<number> {
  const runtime = new VoiceRuntime({
    engine: {
      startCapture: ready,
      stopCapture: ready,
      play: ready,
      stop: () => {},
      clearQueue: () => {},
      isMuted: () => false,
      toggleMute: () => false,
      destroy: ready,
    },
    getServerInfo: () => null,
    activateKeepAwake: ready,
    deactivateKeepAwake: ready,
    showError: () => {},
  });
  // The session goes in under the same server id that startVoice names next.
  runtime.registerSession({
    serverId: "s",
    setVoiceMode: ready,
    sendVoiceAudioChunk: ready,
    audioPlayed: ready,
    setAssistantAudioPlaying: () => {},
  });
  await runtime.startVoice("s", "a");
  let count = 0;
  // Subscribed after the start, so the changes of starting up do not count.
  runtime.state.subscribe(() => (count += 1));
  // The levels go 0, 1, 0, 1, so each reading differs from the one before and none can be passed
  // over as unchanged.
  for (let reading = 0; reading < levelCount; reading += 1) runtime.handleCaptureVolume(reading % 2);
  // Kept before destroy, because the subscription still stands and would count changes made while
  // closing.
  const told = count;
  await runtime.destroy();
  return told;
}

/**
 * Each time is awaited before the next begins, so the measurements never overlap.
 */
async function measure(): Promise<Row[]> {
  return [
    {
      // Fewer are a matter of a few timers.
      name: "sending a dictation again: 16,000 segments over 4000",
      figure: (await leastTimeOf(replay(16_000), 10)) / (await leastTimeOf(replay(4000), 10)),
      bound: 6,
    },
    {
      name: "playing a spoken answer: 4000 pieces over 1000",
      figure: (await leastTimeOf(playAnswer(4000), 200)) / (await leastTimeOf(playAnswer(1000), 200)),
      bound: 6,
    },
    { name: "news of a conversation in 1000 readings of the microphone", figure: await countNews(1000), bound: 0 },
  ];
}

/**
 * The work starts on import, and whoever uses the rows has to await them.
 */
export const rows = measure();
