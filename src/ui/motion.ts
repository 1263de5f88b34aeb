/** How long things move, in ms. Motion explains where something came from, and is over before anyone waits for it. */
export const MOTION = {
  /** For the answer of a control. */
  quick: 120,
  /** A surface comes or goes. */
  surface: 180,
  /** For what crosses the screen. */
  travel: 280,
};

/** For what only a page animates. The page itself shortens all transitions for those who want no motion. */
export function transition(property: string, speed: keyof typeof MOTION): string {
  return `${property} ${MOTION[speed]}ms ease`;
}
