const signs = ["pointerdown", "pointermove", "keydown", "wheel"];

/** Notes when someone last did something here. Beginning counts as a sign of life too. */
export function watchUserActivity(): { getLast: () => Date; stop: () => void } {
  let last = new Date();
  const note = () => {
    last = new Date();
  };
  for (const sign of signs) window.addEventListener(sign, note, { capture: true, passive: true });
  return {
    getLast: () => last,
    stop: () => signs.forEach((sign) => window.removeEventListener(sign, note, { capture: true })),
  };
}
