export interface DemoCommit {
  /** The folder beside this file that holds what the commit adds or changes. */
  folder: string;
  author: string;
  daysAgo: number;
  message: string;
  /** Left out for the main one. */
  branch?: string;
  /** Which commit it follows, counted from 1; the one before when left out. */
  follows?: number;
  /** The remote lacks it. */
  isOnlyHere?: true;
}

const mara = "Mara Lindqvist";
const theo = "Theo Okafor";
const priya = "Priya Raman";

/** How the demo project came about. */
export const commits: readonly DemoCommit[] = [
  { folder: "1-split", author: mara, daysAgo: 11.4, message: "Split a bill evenly" },
  {
    folder: "2-receipts",
    author: theo,
    daysAgo: 8.9,
    message: "Read receipts, so that everyone pays for what they had",
  },
  { folder: "3-tip", author: mara, daysAgo: 6.2, message: "Add a tip, up to the next half euro" },
  { folder: "4-words", author: priya, daysAgo: 3.7, message: "Say who owes whom, in words" },
  {
    folder: "5-missing-cent",
    author: priya,
    daysAgo: 1.1,
    isOnlyHere: true,
    message:
      "Test that the shares add up\n\nThey don't: soup for three comes to 999 cents. I'll leave the mending to someone awake.",
  },
  {
    folder: "6-whole-euros",
    author: theo,
    daysAgo: 2.5,
    message: "Round tips up to whole euros",
    branch: "round-up-tips",
    follows: 3,
  },
];
