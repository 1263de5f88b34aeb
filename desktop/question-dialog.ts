import type { DesktopDialog, DesktopHost } from "../src/device/desktop-bridge.ts";

/** Runs in the page, after the bridge was put there, and can therefore use nothing of this file. */
export function playQuestions(): void {
  if (self !== top) return;
  let shown: HTMLDialogElement | undefined;

  /** True for the first button, null when it was put away. */
  function ask(message: string, title: string, buttons: [string, string], checkboxLabel?: string) {
    const dialog = document.createElement("dialog");
    shown = dialog;
    const form = document.createElement("form");
    form.method = "dialog";
    const heading = document.createElement("h3");
    heading.textContent = title;
    const text = document.createElement("p");
    text.textContent = message;
    const checkbox = document.createElement("input");
    checkbox.type = "checkbox";
    const tick = document.createElement("label");
    tick.append(checkbox, ` ${checkboxLabel}`);
    const row = document.createElement("p");
    for (const [index, label] of buttons.entries()) {
      const button = document.createElement("button");
      button.value = String(index === 0);
      button.textContent = label;
      row.append(button, " ");
    }
    form.append(heading, text, ...(checkboxLabel ? [tick] : []), row);
    dialog.append(form);
    dialog.style.cssText = "margin: auto; max-width: 400px; font: 14px system-ui; overflow-wrap: anywhere;";
    document.body.append(dialog);
    dialog.showModal();
    return new Promise<{ answer: boolean | null; isTicked: boolean }>((resolve) => {
      dialog.addEventListener("close", () => {
        dialog.remove();
        resolve({ answer: dialog.returnValue ? dialog.returnValue === "true" : null, isTicked: checkbox.checked });
      });
    });
  }

  // A real shell's question is a window of its own, whose keys the app does not hear.
  const keepKeys = (event: Event) => {
    if (shown?.open) event.stopImmediatePropagation();
  };
  addEventListener("keydown", keepKeys, true);
  addEventListener("keyup", keepKeys, true);

  const dialog: DesktopDialog = {
    async ask(message, { title, okLabel, cancelLabel }) {
      const { answer } = await ask(message, title, [okLabel, cancelLabel]);
      return answer === true;
    },
    async askWithCheckbox(message, { title, okLabel, cancelLabel, checkboxLabel }) {
      const { answer, isTicked } = await ask(message, title, [okLabel, cancelLabel], checkboxLabel);
      return { confirmed: answer === true, dontAskAgain: answer !== null && isTicked };
    },
  };
  Object.assign((globalThis as unknown as { desktop: DesktopHost }).desktop, { dialog });
}
