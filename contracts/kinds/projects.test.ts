import { expect, test } from "vitest";
import { projectsCodec } from "./projects";

test("a project without a title gets one, an emptied title stays empty", () => {
  expect(projectsCodec.fromLegacy({ id: "p1" })).toMatchObject({
    title: "제목 없음",
    status: "plan",
    pmId: null,
  });
  const emptied = { id: "p1", title: "", channel: "", pm: "" };
  expect(projectsCodec.fromLegacy(emptied)).toMatchObject({ title: "", channelKey: null, pmId: null });
});
