/** Has all views tell of one size, as views on a phone tell of theirs. */
export function measureViewsAs({ width, height }: { width: number; height: number }): void {
  window.ResizeObserver = class implements ResizeObserver {
    readonly #report: ResizeObserverCallback;
    constructor(report: ResizeObserverCallback) {
      this.#report = report;
    }
    observe(target: Element): void {
      this.#report([{ target } as ResizeObserverEntry], this);
    }
    unobserve(): void {}
    disconnect(): void {}
  };
  Object.defineProperties(HTMLElement.prototype, { offsetWidth: { value: width }, offsetHeight: { value: height } });
}
