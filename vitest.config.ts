import react from "@vitejs/plugin-react";
import { defineConfig } from "vitest/config";

/** Unit tests: they stand beside the files they test and need no browser. */
export default defineConfig({
  plugins: [react()],
  test: {
    include: ["src/**/*.test.{ts,tsx}", "host/**/*.test.ts", "scripts/**/*.test.ts"],
    // A busy machine draws late.
    testTimeout: 20_000,
    css: { modules: { classNameStrategy: "non-scoped" } },
  },
});
