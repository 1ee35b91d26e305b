import { defineConfig } from "vitest/config";

/** Tests of the built program in a real Chromium. They share the machine's cores with it. */
export default defineConfig({
  test: {
    root: new URL("..", import.meta.url).pathname,
    include: ["tests/**/*.test.ts"],
    testTimeout: 60_000,
    hookTimeout: 60_000,
    // A busy machine draws late.
    expect: { poll: { timeout: 15_000 } },
    maxWorkers: 3,
  },
});
