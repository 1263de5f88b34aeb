import { join } from "node:path";
import { buildPhone } from "./build-app.ts";

buildPhone({ dist: join(import.meta.dirname, "../dist/phone") });
