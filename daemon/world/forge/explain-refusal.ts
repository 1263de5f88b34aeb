/** What a person can do about a refusal, where the forge's own words don't say it. */
const remedies = [
  {
    says: /\bsaml\b|single sign-?on/i,
    words: "The organization has a sign-in of its own: sign in again in a terminal on this host, and allow it there.",
  },
  {
    says: /resource not accessible|insufficient.?scope|requires? .*\bscopes?\b|must have .*\b(admin|write|push)\b/i,
    words: "Your account or its sign-in on this host lacks a right for this.",
  },
  {
    says: /protected branch|approving review|required status check|changes must be made through/i,
    words: "The branch is protected: this has to be done first.",
  },
];

/** The forge's words, and what helps. */
export function explainRefusal(brand: string, words: string): string {
  const remedy = remedies.find(({ says }) => says.test(words));
  const said = `${brand} says: ${words}`;
  return remedy ? `${said}${/[.!?]$/.test(words) ? "" : "."} ${remedy.words}` : said;
}
