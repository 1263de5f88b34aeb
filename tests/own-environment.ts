import { afterAll, vi } from "vitest";

// Notifications for phones go to nobody, but for a test that has a service of its own.
process.env["EXPO_BASE_URL"] = "http://127.0.0.1:1";

// The files that one process runs in turn share its environment variables.
afterAll(() => void vi.unstubAllEnvs());
