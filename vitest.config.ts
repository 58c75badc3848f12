import { defineConfig } from "vitest/config";

// A computer that is set up for running applications says "production", and tests would get those builds.
process.env.NODE_ENV = "test";
// Staff work in Korea: their days are those of this zone, wherever the tests run. The browser takes it over.
process.env.TZ = "Asia/Seoul";

// A busy computer is not a fault: what a test waits for may take as long as it likes, within reason.
const patience = { expect: { poll: { timeout: 30_000 } }, testTimeout: 180_000, hookTimeout: 180_000 };

export default defineConfig({
  test: {
    projects: [
      {
        test: {
          name: "unit",
          include: ["{apps,contracts,company-server,tools}/**/*.test.ts"],
          environment: "node",
          // A fresh page for each file, in a worker that stays: twice as quick as a new one each time.
          pool: "vmThreads",
          setupFiles: ["tools/quiet-end.ts"],
          ...patience,
        },
      },
      {
        test: {
          name: "browser",
          include: ["tests/**/*.test.ts"],
          // The example company's own number has to be there before the settings are read.
          globalSetup: "tests/served-page.ts",
          setupFiles: ["company-server/example/installation.ts", "tests/refusals.ts"],
          ...patience,
          // A test waits as often as it works, and its browser works beside it.
          maxWorkers: "75%",
          // The company server's modules are read once a worker. They keep nothing of what a test has done.
          isolate: false,
          // Projects with different numbers of workers run one after the other.
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
});
