import { canElementScrollInDirection } from "@/ui/can-element-scroll";

/** So long after an input, in milliseconds, the view scrolls because of it. */
const INPUT_WINDOW = 100;

/**
 * Tells whether it is the reader who scrolls up: a view also moves when its content grows or shrinks, and by its own
 * doing. Listens for as long as `signal` allows.
 */
export class ScrollIntent {
  readonly #list: HTMLElement;
  readonly #onUpwardInput: () => void;
  #isUpward = false;
  #fading: ReturnType<typeof setTimeout> | undefined;
  #touchY: number | undefined;
  /** "held": a scroll bar is dragged, or text is being selected. "gliding": the middle button has set the view going. */
  #press: "none" | "held" | "gliding" = "none";

  constructor(list: HTMLElement, onUpwardInput: () => void, signal: AbortSignal) {
    this.#list = list;
    this.#onUpwardInput = onUpwardInput;
    const options = { signal, passive: true };
    list.addEventListener("wheel", (event) => this.#noticeWheel(event), options);
    // After a click into the text, keys scroll the list without being meant for anything in it.
    window.addEventListener("keydown", (event) => this.#noticeKey(event), options);
    list.addEventListener("touchstart", ({ touches }) => void (this.#touchY = touches[0]?.clientY), options);
    list.addEventListener("touchmove", (event) => this.#noticeTouch(event), options);
    list.addEventListener("pointerdown", (event) => this.#noticePress(event), options);
    // Where a scroll bar is let go, not every browser tells it.
    window.addEventListener("pointermove", ({ buttons }) => this.#noticeMove(buttons), options);
    for (const end of ["pointerup", "pointercancel"])
      window.addEventListener(end, () => this.#noticeMove(0), { ...options, capture: true });
    window.addEventListener("blur", () => void (this.#press = "none"), options);
  }

  isUpward(): boolean {
    return this.#press !== "none" || this.#isUpward;
  }

  #noticeWheel({ deltaY, ctrlKey, target }: WheelEvent): void {
    // With Ctrl the wheel zooms.
    if (deltaY < 0 && !ctrlKey) this.#noticeInput(target);
  }

  #noticeKey({ key, shiftKey, target }: KeyboardEvent): void {
    if (target !== document.body && !this.#list.contains(target as Node)) return;
    const isUpward = ["ArrowUp", "PageUp", "Home"].includes(key) || (shiftKey && [" ", "Tab"].includes(key));
    if (isUpward && (key === "Tab" || !isEditableEventTarget(target))) this.#noticeInput(target);
  }

  #noticeTouch({ touches, target }: TouchEvent): void {
    const before = this.#touchY;
    this.#touchY = touches[0]?.clientY;
    if (before !== undefined && this.#touchY !== undefined && this.#touchY > before + 1) this.#noticeInput(target);
  }

  #noticePress({ pointerType, button }: PointerEvent): void {
    this.#press = "none";
    if (pointerType === "mouse" && button <= 1) this.#press = button === 0 ? "held" : "gliding";
  }

  #noticeMove(buttons: number): void {
    if (this.#press === "held" && buttons === 0) this.#press = "none";
  }

  #noticeInput(target: EventTarget | null): void {
    for (let element = target as Element | null; element && element !== this.#list; element = element.parentElement)
      if (canElementScrollInDirection(element, "y", -1)) return;
    this.#isUpward = true;
    clearTimeout(this.#fading);
    const fading = setTimeout(() => {
      // A busy page hears of the scrolling late, but always before the frame that follows.
      requestAnimationFrame(() => void (this.#isUpward &&= fading !== this.#fading));
    }, INPUT_WINDOW);
    this.#fading = fading;
    this.#onUpwardInput();
  }
}

function isEditableEventTarget(target: EventTarget | null): boolean {
  return target instanceof HTMLElement && (target.matches("input, textarea, select") || target.isContentEditable);
}
