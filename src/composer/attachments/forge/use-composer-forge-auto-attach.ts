import { useEffect, useState } from "react";
import { useStore } from "zustand";
import { queryClient } from "@/base/query-client";
import { useStableEvent } from "@/ui/use-stable-event";
import type { ComposerAttachment } from "@/session/composer-attachment";
import { ForgeAutoAttach, type ForgeAutoAttachInput } from "./forge-auto-attach";

/** Attaches what the text names by its address. Draws anew only when it begins to look something up, and when it has ended. */
export function useComposerForgeAutoAttach(input: ForgeAutoAttachInput) {
  const [autoAttach] = useState(() => new ForgeAutoAttach(queryClient));
  useEffect(() => autoAttach.update(input));
  useEffect(() => () => autoAttach.dispose(), [autoAttach]);
  return {
    isResolving: useStore(autoAttach.isResolving),
    /** To be told of whatever a person takes out, or it would come back. */
    markForgeAttachmentRemoved: useStableEvent((attachment: ComposerAttachment) =>
      autoAttach.markForgeAttachmentRemoved(attachment),
    ),
  };
}
