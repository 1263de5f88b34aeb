/**
 * Builds one long markdown document about the demo project from the tables and fixed texts below.
 * `writeHandbook` puts the sections in order, turns each table row into a block and gets module
 * sources through the function it is handed, so it reads no files itself. The dinners are used
 * twice: `describeDinner` works out who pays what, and `listYear` repeats them as receipts.
 * Amounts stay whole cents until they are printed.
 */
interface Dinner {
  place: string;
  /**
   * Whole cents. A fraction here would break the count of cents left over, which is a remainder.
   */
  cents: number;
  /**
   * The order decides who pays more: the cents left over go to the first names.
   */
  people: readonly string[];
  story: string;
  /**
   * Printed behind a single quote mark, so it has to stay on one line to be sure of staying in the
   * quote.
   */
  remark: string;
}

/**
 * The heading "Twelve dinners" counts these by hand, so it changes with the list. Some stories
 * quote results that `describeDinner` works out from `cents` and `people`: 19990 cents for seven
 * is 2855 each with 5 left over, hence "five people pay a cent more". Change the figures and the
 * story together. The list must not be empty, because `listYear` takes its entries from it.
 */
const dinners: readonly Dinner[] = [
  {
    place: "Lucia's, on a Friday",
    cents: 6000,
    people: ["Ana", "Ben", "Cleo"],
    story: "Three friends, one table by the window, and a bill that divides by three. It never happens again.",
    remark: "Keep the easy case in the tests. It is the first to break when someone gets clever.",
  },
  {
    place: "The noodle place",
    cents: 4105,
    people: ["Ana", "Ben"],
    story: "Two people and an odd number of cents: somebody pays one more. Supper gives it to whoever stands first.",
    remark: "“It's only a cent” is how the other bug began.",
  },
  {
    place: "Seven at the harbour",
    cents: 19_990,
    people: ["Ana", "Ben", "Cleo", "Dana", "Emil", "Farah", "Gus"],
    story:
      "Seven is a prime, so nearly every bill leaves something over. Five people pay a cent more than the other two.",
    remark: "The order of the names decides. If that matters to you, shuffle them first.",
  },
  {
    place: "Dana's birthday 🎂",
    cents: 13_250,
    people: ["Ana", "Ben", "Cleo", "Emil"],
    story: "Dana doesn't pay on her birthday, so she isn't on the list. That is the whole feature.",
    remark: "Not every wish needs an option.",
  },
  {
    place: "Breakfast after the night train",
    cents: 2730,
    people: ["Ben", "Farah"],
    story: "Coffee, eggs, more coffee. The receipt was a photo of a chalkboard, typed in by hand.",
    remark: "`parseAmount` takes a comma as well as a point, because chalkboards do.",
  },
  {
    place: "The place with the long table",
    cents: 48_000,
    people: ["Ana", "Ben", "Cleo", "Dana", "Emil", "Farah", "Gus", "Hana", "Ivo", "Jo", "Kim", "Lou"],
    story: "Twelve people at one table. Splitting by dish would have taken longer than the dinner, so they didn't.",
    remark: "Both ways of splitting stay, and neither is the right one.",
  },
  {
    place: "Soup on a rainy Tuesday 🌧️",
    cents: 1100,
    people: ["Cleo", "Gus", "Kim"],
    story: "Eleven euros for three: 3.67, 3.67 and 3.66. This is the bill that Priya's test was written for.",
    remark: "A good test is a small story with a number at the end.",
  },
  {
    place: "The wedding that wasn't catered",
    cents: 102_345,
    people: ["Ana", "Ben", "Cleo", "Dana", "Emil", "Farah", "Gus", "Hana"],
    story: "A thousand euros in pizza. The amount has four digits before the point, and the columns still line up.",
    remark: "`padStart` is there for the cents. The euros look after themselves.",
  },
  {
    place: "Picnic, bought in three shops",
    cents: 3777,
    people: ["Dana", "Ivo", "Lou", "Hana"],
    story: "Three receipts in one file. A line that begins with `#` says which shop, and is otherwise ignored.",
    remark: "Comments in data are a courtesy to the next reader, who is you.",
  },
  {
    place: "The tasting menu",
    cents: 31_500,
    people: ["Emil", "Farah"],
    story: "Nobody speaks of this one. It is in the tests because of its tip: ten percent, up to the next half euro.",
    remark: "Rounding **up** once is a tip. Rounding each share is a bug.",
  },
  {
    place: "Tacos between two trains",
    cents: 1999,
    people: ["Ana", "Jo", "Kim"],
    story: "One cent short of twenty. People say “twenty”, the receipt doesn't.",
    remark: "Type what stands on the receipt.",
  },
  {
    place: "New Year's Eve 🎆👩‍👩‍👧‍👦",
    cents: 24_680,
    people: ["Ana", "Ben", "Cleo", "Dana", "Emil"],
    story: "Paid by Ana at 23:58, settled by everyone at 00:20. `--paid Ana` was written the week after.",
    remark: "The best feature requests come with a hangover.",
  },
];

/**
 * Pairs of a heading and its reply, printed in this order. The limit of 90 trillion euros is that
 * of exact whole numbers in JavaScript: 9007199254740991 cents are a little over 90 trillion
 * euros.
 */
const questions: readonly [string, string][] = [
  [
    "Why cents, and not euros with a fraction?",
    "Because `0.1 + 0.2` is not `0.3`. Whole numbers have no such surprises.",
  ],
  ["Can I use another currency?", "Yes, if it has a hundred parts. The sign stands in `formatAmount`, once."],
  ["What if someone leaves early?", "Leave them out of the dishes that came after they had gone."],
  ["What if nobody remembers who had the olives?", "Then everybody had the olives."],
  [
    "Does it know about vouchers?",
    "Not yet. A dish with a negative price would be the honest way; `parseReceipt` refuses it.",
  ],
  ["Can it read a photo?", "No. Typing twelve lines takes a minute, and the minute is part of the evening."],
  ["Why is there no database?", "A folder of text files can be read in twenty years, by anyone, with anything."],
  ["Who pays the cent that is left over?", "The first on the list. Over a year it evens out, more or less."],
  ["How do I split a bottle that two people didn't drink?", "Name those who did: `House red 10.00 Ana, Cleo`."],
  ["Can I run it on my phone?", "Wherever Node runs. The output is narrow enough for any screen."],
  ["Is the tip split evenly too?", "With an amount, yes. With a receipt there is no tip: write it down as a dish."],
  ["How large can a bill be?", "Up to 90 trillion euros. Bring friends."],
  ["Why is the example always Ana, Ben and Cleo?", "They were there."],
];

/**
 * Each row is a rule, its reason and a line of code. The numbers come from the position, but the
 * "Ten" in the section's heading is fixed. The snippet with `${line}` stands in ordinary double
 * quotes, so it is printed as it is and not filled in.
 */
const rules: readonly [string, string, string][] = [
  ["Count in cents", "If a number can have a fraction, someone will add two of them.", "const price = 950; // not 9.5"],
  [
    "Round once",
    "Every rounding loses something. Do it in one place, and say who gets the rest.",
    "Math.floor(total / 3)",
  ],
  [
    "Let the sum be the test",
    "What people pay is what stands on the bill. Nothing else is as easy to check.",
    "assert.equal(sum(shares), total)",
  ],
  ["Read what people write", "Nobody types an amount the way you would.", 'parseAmount(" 12,50 ") === 1250'],
  [
    "Fail with the line",
    "“Can't read this” helps no one. Show what can't be read.",
    "throw new Error(`Can't read this line: ${line}`)",
  ],
  ["Keep the order", "People look for their name where they wrote it.", "new Map(people.map((name) => [name, share]))"],
  [
    "Print late",
    "Work with numbers to the end; turn them into text in the last line.",
    "console.log(formatAmount(share))",
  ],
  [
    "Leave receipts alone",
    "They are somebody's evening. The program reads them and never writes them.",
    'readFileSync(path, "utf8")',
  ],
  [
    "No option without a story",
    "If you can't say whose evening it would have saved, leave it out.",
    "supper receipts/friday.txt --paid Ana",
  ],
  ["Names are keys", "Two people called Ben are a problem for Ben, not for the program.", 'owed.get("Ben")'],
];

/**
 * Each pair becomes a paragraph of its own, with the term in bold and a colon after it, which is
 * why the meanings begin in lower case.
 */
const terms: readonly [string, string][] = [
  ["Bill", "what the restaurant wants, tip not included."],
  ["Dish", "a line of a receipt: a name, a price, and who had it. Wine is a dish."],
  ["Payer", "whoever had a card that worked."],
  ["Receipt", "a text file in `receipts/`, named after the evening."],
  ["Settling", "the part after dinner, when everyone looks for their phone."],
  ["Share", "what one person pays, in whole cents."],
  ["Tip", "ten percent, up to the next half euro, unless the soup was cold."],
  ["The rest", "the cents that no division wants."],
];

/**
 * Printed from first to last, so the order of the rows is the order of the story. The odd amount
 * in the third row is what floating point makes of `6000 * 1.1`, a bill of 60 euros with ten
 * percent on top.
 */
const history: readonly [string, string][] = [
  ["Mara splits a bill", "Forty lines on a train. It rounds every share by itself, and nobody notices for a week."],
  ["Theo reads receipts", "He never drinks, and was tired of paying for the wine."],
  ["Mara adds a tip", "In integers, after one evening with 6600.000000000001 cents."],
  ["Priya says it in words", "“Ben owes Ana” is easier to send than a table."],
  ["Priya misses a cent", "Soup for three. She writes a test before she writes to the others."],
];

/**
 * The path is both the heading and what `readModule` is asked for, so it has to name a file that
 * the caller can supply. The introduction says "five modules" in words and has to follow if a row
 * is added.
 */
const modules: readonly [string, string][] = [
  ["src/money.js", "Reads and writes amounts. Everything else only ever sees whole cents."],
  ["src/split.js", "The heart of it, and for a while the home of a missing cent."],
  ["src/receipt.js", "Turns a text file into dishes, and dishes into what each person owes."],
  ["src/tip.js", "The only place that is allowed to round up."],
  ["src/settle.js", "Says it in words, so that nobody has to do it at the table."],
];

/** Everything there is to say about the demo project, in every kind of block that markdown knows. */
export function writeHandbook(readModule: (path: string) => string): string {
  // The blank line between blocks comes from the `join` alone. Without it a heading or a fence
  // would run into the paragraph before. Sources are trimmed so that the closing fence follows
  // right after the last line of code.
  return [
    opening,
    diagrams,
    "## File by file",
    ...modules.map(([path, text]) => `### \`${path}\`\n\n${text}\n\n\`\`\`js\n${readModule(path).trim()}\n\`\`\``),
    "## Twelve dinners",
    "Every one of these happened, give or take. Each is worth a test.",
    ...dinners.map(describeDinner),
    "## A year of receipts",
    "All in one piece, for trying how long a file can get:",
    `\`\`\`text\n${listYear()}\n\`\`\``,
    "## Ten rules, and why",
    ...rules.map(([rule, why, code], index) => `#### ${index + 1}. ${rule}\n\n${why}\n\n\`\`\`js\n${code}\n\`\`\``),
    "## How it came about",
    ...history.map(([title, text]) => `### ${title}\n\n${text}`),
    "## Words",
    ...terms.map(([term, meaning]) => `**${term}**: ${meaning}`),
    "## Questions that people ask",
    ...questions.map(([question, reply]) => `#### ${question}\n\n${reply}`),
    closing,
  ].join("\n\n");
}

function describeDinner({ place, cents, people, story, remark }: Dinner): string {
  // Rounds down, so the shares never come to more than the bill; what is missing is handed out
  // next.
  const share = Math.floor(cents / people.length);
  // The remainder is smaller than the number of people, so one extra cent for each of the first
  // names uses it up. 4105 cents for Ana and Ben give a share of 2052 with 1 left: Ana pays
  // €20.53, Ben €20.52, and the sum is the bill again.
  const pays = people.map((name, index) => {
    return [name, formatEuros(share + (index < cents % people.length ? 1 : 0))] as const;
  });
  // The console block and the table are both printed from `pays`, so they can't disagree. A
  // remainder of 0 is falsy and reads "no cents left over", as with 6000 cents for three.
  return `### ${place}

${story}

\`\`\`console
$ node src/supper.js ${(cents / 100).toFixed(2)} ${people.join(" ")}
${pays.map(([name, amount]) => `${name}: ${amount}`).join("\n")}
\`\`\`

| Who | Pays |
| :-- | --: |
${pays.map(([name, amount]) => `| ${name} | ${amount} |`).join("\n")}

${people.length} people, ${formatEuros(cents)}, and ${cents % people.length || "no"} cents left over to hand out.

> ${remark}`;
}

/**
 * Two decimals keep the columns in line: 2730 becomes "€27.30". There is no mark for thousands, so
 * 102345 is "€1023.45".
 */
function formatEuros(cents: number): string {
  return `€${(cents / 100).toFixed(2)}`;
}

/** 180 lines. */
function listYear(): string {
  // Each week is a heading, a line for the dinner and an empty line, so 60 weeks make the 180
  // lines.
  const weeks = Array.from({ length: 60 }, (_, week) => {
    // Goes round the list again when it ends: with twelve dinners, week 13 is back at the first,
    // and each comes up five times. The remainder keeps the index within the list, which is what
    // the `!` relies on.
    const { place, cents, people } = dinners[week % dinners.length]!;
    return `# Week ${week + 1}: ${place}\nDinner  ${(cents / 100).toFixed(2)}  ${people.join(", ")}\n`;
  });
  // Each entry already ends with a line break, so this second one makes the empty line between
  // weeks.
  return weeks.join("\n");
}

/**
 * The link near the top depends on the heading "Questions that people ask" in `writeHandbook`;
 * rename one and the other has to follow. The shell block is indented by three spaces so that it
 * belongs to the second step, and the third goes on in the same list. Nested points depend on
 * their indentation in the same way.
 */
const opening = `# The Supper handbook

Supper answers one question: **who owes what after a shared dinner**. It is small on purpose: *five modules*, no dependencies, ~~one missing cent~~ and a folder of receipts. 🍝

This handbook is for whoever works on it next. Read it from the top, or jump to [the questions](#questions-that-people-ask).

## Five minutes to the first split

1. Clone the project, and make sure that Node is there: \`node --version\`.
2. Split something:

   \`\`\`sh
   node src/supper.js 64.50 Ana Ben Cleo
   \`\`\`

3. Run the tests with \`npm test\`.

What you need to know before you change anything:

- Amounts are **whole cents**.
  - \`parseAmount\` makes them,
  - \`formatAmount\` takes them apart again,
    - and nothing in between divides without saying who gets the rest.
- A receipt is plain text.
- Names are just words. \`Ana\` and \`ana\` are two people.

What is done, and what isn't:

- [x] Split evenly
- [x] Split by dish
- [ ] Vouchers
- [ ] A second currency

---`;

/**
 * The first two diagrams are meant to be drawn. The third has unbalanced brackets and is no valid
 * mermaid, as the sentence above it says, so it shows what a reader gets when drawing fails.
 * Correcting its syntax would take that case away.
 */
const diagrams = `## How it hangs together

\`\`\`mermaid
flowchart LR
  receipt[Receipt] --> parse(parseReceipt)
  parse --> dishes[Dishes]
  dishes --> split(splitReceipt)
  amount[Amount] --> tip(addTip)
  tip --> even(splitEvenly)
  split --> even
  even --> shares[Shares]
  shares --> print[One line a person]
  shares --> settle(settle)
  settle --> words[Who owes whom]
\`\`\`

An evening, as the program sees it:

\`\`\`mermaid
sequenceDiagram
  participant Ana
  participant Supper
  participant Ben
  Ana->>Supper: receipts/friday.txt --paid Ana
  Supper->>Supper: split every dish
  Supper-->>Ana: Ben owes Ana €21.67
  Ana->>Ben: You owe me €21.67
  Ben-->>Ana: Next time it's on me
\`\`\`

Theo's first sketch is kept for its charm. It doesn't draw:

\`\`\`mermaid
flowchart LR
  bill --> ((people -->
  ??? --> money
\`\`\``;

/**
 * Much of this hangs on characters that are easy to lose. The two spaces after the line with the
 * address make the hard break, so an editor that trims line ends would remove it. The four spaces
 * before "An indented block" make it code. Doubled backslashes leave one in the markdown, which
 * keeps a pipe inside its cell and the asterisks from marking emphasis. The long word has no place
 * to break, and the Hebrew line starts from right to left before it turns to English.
 */
const closing = `## Odds and ends

The icon, in case you need it: ![A plate with a slice missing](icon.svg)

A table with a bit of everything:

| What | Where | Since | Lines |
| :-- | :-: | --: | --- |
| Splitting | \`src/split.js\` | 0.1 | 6 |
| Receipts | \`src/receipt.js:11\` | 0.1 | 29 |
| A \\| in a cell | nowhere | never | **0** |

> Quotes can hold quotes,
>
> > as Priya says,
> >
> > - and lists
> > - of things
>
> and go on afterwards.

Some characters that like to cause trouble: \\*not bold\\*, 5 < 6 && 7 > 2, &copy; 2026, \`a \`\` b\`, snake_case_names, <https://example.org/a_(b)?c=d&e=f#g>.  
This line follows a hard break.

הלוח הזה נכתב מימין לשמאל, and then goes on in English. 日本語のレシートも読めます。

Supercalifragilisticexpialidociousreceiptswithoutanyspacesinthemwhichhavetobreaksomewhereorpushthewholepageoutofshape.

    An indented block, from the time before fences.

\`\`\`diff
-  const share = Math.round(total / people.length);
+  const share = Math.floor(total / people.length);
\`\`\`

\`\`\`json
{ "name": "supper", "dependencies": {}, "people": ["Ana", "Ben", "Cleo"] }
\`\`\`

***

That is all of it. If something here is wrong, it was right once: mend it, and the next one will thank you. 👋🏽`;
