import { defineConfig } from "vitest/config";

/** Packages the application, installs it and works with it: minutes, so it is no part of `npm test`. */
export default defineConfig({
  test: {
    include: ["tools/package/*.trial.ts"],
    testTimeout: 600_000,
    expect: { poll: { timeout: 60_000 } },
  },
});
