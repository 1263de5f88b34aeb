/** In milliseconds. Two taps that follow each other faster are one double tap. */
const DOUBLE_TAP = 300;

let lastPress = -Infinity;

/** On a phone no tap tells how many there were. */
export const unlessSecondPress = (press: () => void) => (): void => {
  const now = performance.now();
  const isSecond = now - lastPress < DOUBLE_TAP;
  lastPress = now;
  if (!isSecond) press();
};
