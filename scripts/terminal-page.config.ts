import { join } from "node:path";
import { defineConfig } from "vite";

const sources = join(import.meta.dirname, "../src");
const folder = join(sources, "terminal/web-view");

/** Makes one script of the page in which phones show a terminal. The app gets it as text (text-transformer.cjs). */
export default defineConfig({
  root: sources,
  publicDir: false,
  logLevel: "error",
  resolve: { alias: { "@": sources }, extensions: [".web.ts", ".ts", ".mjs", ".js"] },
  build: {
    outDir: folder,
    emptyOutDir: false,
    // Old phones have old browsers in them.
    target: "es2020",
    rollupOptions: {
      input: join(folder, "terminal-page.web.ts"),
      output: { format: "iife", entryFileNames: "terminal.page.js" },
    },
  },
});
