// The bundler hands this file on as text (scripts/text-transformer.cjs).
declare module "mermaid/dist/mermaid.min.js" {
  const text: string;
  export default text;
}
