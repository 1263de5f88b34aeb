import { hasStringAsync } from "expo-clipboard";
import { useEffect, useState } from "react";
import { useAppActivelyVisible } from "@/device/use-app-actively-visible";

/** Whether there is text to paste, as far as is known, and what asks again. It also asks when `occasion` changes. */
export function useHasClipboardText(occasion: unknown): [boolean, () => void] {
  const isVisible = useAppActivelyVisible();
  const [hasText, setHasText] = useState(false);
  const refresh = () => void hasStringAsync().then(setHasText, () => setHasText(false));
  useEffect(refresh, [isVisible, occasion]);
  return [hasText, refresh];
}
