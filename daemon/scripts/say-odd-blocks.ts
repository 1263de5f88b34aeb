/*
 * Says two long pieces of markdown with reads and a search before them and a thought between them.
 * The pieces depend on each other, since links in the first are defined at the end of the second.
 */
import type { Script } from "../world/agents/turn.ts";
import { read, search } from "./tools.ts";

/**
 * `[tests][1]` has no target in this text. The blank lines inside the fence and the list are part
 * of the case: they must not end either block.
 */
const beginning = `The two files agree, as the [tests][1] say, but for three things. The code first, with the blank lines that Theo likes:

\`\`\`js
const shares = split(total, people);


const rest = total - sum(shares);



hand(out, rest);


\`\`\`

A list with room between its points:

- The first point is short.

- The second one has two paragraphs.

  This is the other one, and it belongs to the point.

  \`\`\`sh
  npm test


  npm run lint
  \`\`\`

- The third has a list of its own:

  1. which is numbered

  2. and loose as well


And this is still a paragraph
that goes on in a second line.`;

/**
 * The line above `---` is a plain paragraph until the dashes arrive and make it a heading.
 */
const ending = `| What | Before | After |
| --- | ---: | ---: |
| Cents that go missing | 1 | 0 |
| Tests | 11 | 12 |

Setext headings are only known by their second line
---

> A quote
that goes on without its mark.

More of this is in the [handbook], and in the [tests][1].

[1]: https://example.org/tests "The tests"
[handbook]: https://example.org/handbook
  "What Mara wrote"`;

/** Markdown whose meaning changes with what follows, around calls that go on side by side. */
export const sayOddBlocks: Script = async (turn) => {
  await turn.think("Three things at once, then.\n\nWhat one of them finds doesn't change the others.");
  // `map` starts both reads at once, so the search joins them while they are under way.
  const reads = ["README.md", "package.json"].map((path) => read(turn, path));
  await Promise.all([...reads, search(turn, "total")]);
  await turn.say(beginning);
  await turn.think("That was the first half.");
  await turn.say(ending);
};
