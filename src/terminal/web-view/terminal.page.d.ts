/** The page's script as text. It is made for each build of the phone app: see scripts/terminal-page.config.ts. */
declare const text: string;
export default text;
