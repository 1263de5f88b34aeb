/*
 * Subscribes a component to the shared preferred-editor store; undefined means still loading, null
 * means no preference.
 */
import { useStore } from "zustand";
import { getPreferredEditorStore } from "./preferred-editor-store";

export function usePreferredEditor() {
  const { preferredEditorId, updatePreferredEditor } = useStore(getPreferredEditorStore());
  return { preferredEditorId, isLoading: preferredEditorId === undefined, updatePreferredEditor };
}
