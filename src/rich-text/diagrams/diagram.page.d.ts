/** The script as text: see scripts/text-transformer.cjs. */
declare const text: string;
export default text;
