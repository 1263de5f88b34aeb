import { useCallback, useMemo, useRef, useState, type ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { CircleCheck } from "../icons";
import { foreground, ThemedIcon } from "../themed-icon";
import { isLongMessage, LongToastMessage } from "./long-toast-message";
import { showSystemToast } from "./system-toast";

export type ToastVariant = "default" | "info" | "success" | "warning" | "error";

export interface ToastOptions {
  variant?: ToastVariant;
  /** Null keeps the toast until another takes its place or it is dismissed. */
  durationMs?: number | null;
  icon?: ReactNode;
  testID?: string;
  /** On Android as the phone's own toast, which outlives a change of screen; elsewhere like any other. */
  nativeAndroid?: boolean;
}

export interface ToastApi {
  show: (content: ReactNode, options?: ToastOptions) => void;
  /** Says that something, or the thing that `label` names, is on the clipboard. */
  copied: (label?: string) => void;
  error: (message: string) => void;
}

export interface ToastRecord {
  /** A new id starts the time on screen anew. */
  id: number;
  content: ReactNode;
  nativeMessage: string | null;
  icon?: ReactNode;
  variant: ToastVariant;
  durationMs: number | null;
  testID?: string;
}

const DEFAULT_DURATION = 2200;
const ERROR_DURATION = 3200;
/** In milliseconds a letter, for an error of several sentences. */
const READING_TIME = 60;

/** A place for one toast at a time, with the ToastApi that fills it: show the record in a ToastViewport. */
export function useToastHost() {
  const { t } = useTranslation();
  const [toast, setToast] = useState<ToastRecord | null>(null);
  const lastId = useRef(0);
  /** By its id: when the time of one is up, the next may have come already, and not be drawn yet. */
  const dismiss = useCallback((id: number) => setToast((shown) => (shown?.id === id ? null : shown)), []);

  const api = useMemo<ToastApi>(() => {
    const show: ToastApi["show"] = (content, options = {}) => {
      const { variant = "default", durationMs = DEFAULT_DURATION, icon, testID, nativeAndroid = false } = options;
      const nativeMessage = typeof content === "string" ? content.trim() : null;
      if (!content || nativeMessage === "") return;
      if (nativeAndroid && nativeMessage && showSystemToast(nativeMessage, durationMs)) return;
      lastId.current += 1;
      setToast({ id: lastId.current, content, nativeMessage, icon, variant, durationMs, testID });
    };
    return {
      show,
      copied: (label) =>
        show(label ? t("common.states.copiedLabel", { label }) : t("common.states.copied"), {
          variant: "success",
          icon: <ThemedIcon icon={CircleCheck} size={18} color={foreground} />,
        }),
      error: (message) => {
        if (!isLongMessage(message)) {
          const durationMs = Math.max(ERROR_DURATION, message.length * READING_TIME);
          return show(message, { variant: "error", durationMs });
        }
        const id = lastId.current + 1;
        show(<LongToastMessage message={message} onClose={() => dismiss(id)} />, {
          variant: "error",
          durationMs: null,
        });
      },
    };
  }, [t, dismiss]);

  return { api, toast, dismiss };
}
