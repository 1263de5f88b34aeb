import { afterAll, vi } from "vitest";

// The files that one process runs in turn share its environment variables.
afterAll(() => void vi.unstubAllEnvs());
