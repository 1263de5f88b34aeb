const none = {};

/** In a page a swipe asks the elements under the finger themselves. */
export function useHorizontalScrollReports(): typeof none {
  return none;
}
