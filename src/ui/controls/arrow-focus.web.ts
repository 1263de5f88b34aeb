import type { KeyDownEvent } from "react-native";

const steps = new Map([
  ["ArrowRight", 1],
  ["ArrowDown", 1],
  ["ArrowLeft", -1],
  ["ArrowUp", -1],
]);

/** For a row of radio buttons, checkboxes or tabs: the arrow keys move the focus along it, and round its ends. */
export function moveFocusWithArrows(event: KeyDownEvent): void {
  const step = steps.get(event.nativeEvent.key);
  const group = event.currentTarget as unknown as HTMLElement;
  const controls = [...group.querySelectorAll<HTMLElement>(":scope > [tabindex], :scope > button")];
  const index = controls.findIndex((control) => control === document.activeElement);
  if (step === undefined || index === -1) return;
  event.preventDefault();
  controls.at((index + step) % controls.length)?.focus();
}
