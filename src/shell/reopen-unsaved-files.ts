import { subscribeAppActivelyVisible } from "@/device/app-visibility";
import { lastingStore } from "@/device/lasting-store";
import { isWeb } from "@/device/platform";
import { unsavedTextPrefix } from "@/explorer/file/unsaved-text";
import { hostWorks } from "@/host-runtime/session/host-work";

/**
 * What was typed into a file and had not reached its host when its window ended is saved as soon as the host is there, and
 * not only when somebody opens the file. Until then an agent's commit would go without it.
 */
export function reopenUnsavedFiles(): void {
  if (!isWeb) return;
  hostWorks.register(({ serverId, client }) => {
    const reopen = async () => {
      if (!client.isConnected) return;
      const keys = await lastingStore.getAllKeys();
      if (!keys.some((key) => key.startsWith(unsavedTextPrefix))) return;
      const { reopenUnsavedEditors } = await import("@/explorer/file/file-editors");
      await reopenUnsavedEditors(serverId);
    };
    const start = () =>
      void reopen().catch((error: unknown) => console.warn("[Files] Unsaved texts could not be taken up", error));
    // Who closes a window comes to another one.
    const ends = [client.subscribeConnectionStatus(start), subscribeAppActivelyVisible(start)];
    return () => {
      for (const end of ends) end();
    };
  });
}
