import { useEffect, useState } from "react";
import { getMicrophone } from "@/device/sound/get-microphone";
import { i18n } from "@/i18n/i18n";
import { useRetainedPanelActive } from "@/ui/retained-panel";
import { useStableEvent } from "@/ui/use-stable-event";
import { Dictation, type DictationClient, type DictationOptions } from "./dictation";
import { createDictationAudioSource } from "./dictation-audio-source";

interface Options extends Omit<DictationOptions, "createAudioSource"> {
  client: DictationClient | null;
}

/**
 * The dictation of one text field, which ends with the field. It stops when its panel goes out of sight: what was said
 * until then waits there to be tried again.
 */
export function useDictation({ client, ...options }: Options): Dictation {
  const onTranscript = useStableEvent(options.onTranscript);
  const onError = useStableEvent(options.onError);
  const canStart = useStableEvent(options.canStart);
  const canConfirm = useStableEvent(options.canConfirm);
  const [dictation] = useState(
    () =>
      new Dictation({
        createAudioSource: (listener) => createDictationAudioSource(getMicrophone(), listener),
        onTranscript,
        onError,
        canStart,
        canConfirm,
      }),
  );
  const isInSight = useRetainedPanelActive();
  useEffect(() => dictation.follow(client), [dictation, client]);
  useEffect(() => {
    if (!isInSight) void dictation.interruptDictation(i18n.t("composer.voice.dictationLeft"));
  }, [dictation, isInSight]);
  useEffect(() => () => dictation.end(), [dictation]);
  return dictation;
}
