import { join } from "node:path";
import { buildPhone } from "./build-app.ts";

const dist = join(import.meta.dirname, "../dist/phone");
buildPhone({ dist });
console.log(`The phone apps' bundles are in ${dist}`);
