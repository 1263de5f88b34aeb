import { useImperativeHandle, useLayoutEffect, useSyncExternalStore, type Ref } from "react";
import type { ComposerAttachment } from "@/session/composer-attachment";
import type { ForgeAutoAttachInput } from "../attachments/forge/forge-auto-attach";
import { useComposerForgeAutoAttach } from "../attachments/forge/use-composer-forge-auto-attach";
import type { TextSource } from "../message-input/text-source";

export interface ForgeBindingHandle {
  /** What a person takes out must not attach itself again. */
  markForgeAttachmentRemoved: (attachment: ComposerAttachment) => void;
}

interface Props extends Omit<ForgeAutoAttachInput, "text"> {
  ref: Ref<ForgeBindingHandle>;
  textSource: TextSource;
  /** Something that the text names is being looked up. */
  onResolvingChange: (isResolving: boolean) => void;
}

/** Attaches the issues and change requests whose addresses are typed. Without an address in the text it draws nothing. */
export function ComposerForgeBinding({ ref, textSource, onResolvingChange, ...input }: Props) {
  const text = useSyncExternalStore(textSource.subscribe, () => {
    const typed = textSource.getSnapshot();
    return typed.includes("://") ? typed : "";
  });
  const { isResolving, markForgeAttachmentRemoved } = useComposerForgeAutoAttach({ ...input, text });
  useLayoutEffect(() => onResolvingChange(isResolving), [isResolving, onResolvingChange]);
  useImperativeHandle(ref, () => ({ markForgeAttachmentRemoved }), [markForgeAttachmentRemoved]);
  return null;
}
