import { PickedElementSchema, type PickedElement } from "./picked-element";
import type { WebviewElement } from "./webview-element";

interface PickingWindow {
  /** Calls off the choice that is under way. */
  stopPickingElement?: () => void;
}

// oxlint-disable unicorn/consistent-function-scoping -- the page gets this one function alone
/**
 * Runs in the page of a tab, where nothing of this file is there: it may use no import, and no syntax that the build
 * turns into a call of a helper. Lets the person point at an element, or go to it with the keyboard. Resolves with
 * nothing when that is called off.
 */
function letPickElement(): Promise<unknown> {
  const page = window as PickingWindow;
  if (page.stopPickingElement) page.stopPickingElement();

  function buildSelector(element: Element): string {
    const steps: string[] = [];
    for (let at: Element | null = element; at && at !== document.body; at = at.parentElement) {
      if (at.id) {
        steps.unshift(`#${CSS.escape(at.id)}`);
        break;
      }
      const tag = at.localName;
      let place = 1;
      for (let one = at.previousElementSibling; one; one = one.previousElementSibling)
        if (one.localName === tag) place += 1;
      steps.unshift(`${tag}:nth-of-type(${place})`);
    }
    return steps.join(" > ") || "body";
  }

  return new Promise(function (resolve) {
    const mark = document.createElement("div");
    mark.style.cssText =
      "position: fixed; z-index: 2147483647; pointer-events: none; box-sizing: border-box; border: 2px solid #2563eb; background: rgb(37 99 235 / 20%);";
    let marked: Element | null = null;

    function follow(event: Event): void {
      if (!(event.target instanceof Element)) return;
      marked = event.target;
      const box = marked.getBoundingClientRect();
      mark.style.left = `${box.x}px`;
      mark.style.top = `${box.y}px`;
      mark.style.width = `${box.width}px`;
      mark.style.height = `${box.height}px`;
      document.documentElement.append(mark);
    }
    function end(element: Element | null): void {
      mark.remove();
      for (let index = 0; index < listeners.length; index += 1)
        removeEventListener(listeners[index]![0], listeners[index]![1], true);
      delete page.stopPickingElement;
      if (!element) return resolve(null);
      const box = element.getBoundingClientRect();
      resolve({
        url: location.href,
        selector: buildSelector(element),
        tag: element.localName,
        text: (element.textContent || "").replace(/\s+/g, " ").trim().slice(0, 1000),
        outerHTML: element.outerHTML.slice(0, 4000),
        area: { x: box.x, y: box.y, width: box.width, height: box.height },
      });
    }
    /** The page itself must not react to the choice. */
    function hold(event: Event): void {
      event.preventDefault();
      event.stopImmediatePropagation();
    }
    function choose(event: Event): void {
      hold(event);
      follow(event);
      end(marked);
    }
    function handleKey(event: Event): void {
      const key = (event as KeyboardEvent).key;
      if (key !== "Escape" && key !== "Enter") return;
      hold(event);
      end(key === "Enter" ? marked : null);
    }
    const listeners: [string, (event: Event) => void][] = [
      ["pointermove", follow],
      ["focusin", follow],
      ["pointerdown", hold],
      ["mousedown", hold],
      ["pointerup", hold],
      ["mouseup", hold],
      ["click", choose],
      ["keydown", handleKey],
    ];
    for (let index = 0; index < listeners.length; index += 1)
      addEventListener(listeners[index]![0], listeners[index]![1], true);
    page.stopPickingElement = function () {
      end(null);
    };
  });
}

// oxlint-enable unicorn/consistent-function-scoping

/** Null when the person has thought better of it, or the page was left. */
export async function pickElement(view: WebviewElement): Promise<PickedElement | null> {
  if (!view.executeJavaScript) throw new Error("This desktop app cannot reach into pages.");
  view.focus();
  const isLeft = new Promise<null>((resolve) =>
    view.addEventListener("did-start-loading", () => resolve(null), { once: true }),
  );
  const picked = await Promise.race([view.executeJavaScript(`(${String(letPickElement)})()`), isLeft]);
  return PickedElementSchema.nullable().parse(picked);
}

export async function stopPickingElement(view: WebviewElement): Promise<void> {
  await view.executeJavaScript?.("window.stopPickingElement && window.stopPickingElement()");
}
