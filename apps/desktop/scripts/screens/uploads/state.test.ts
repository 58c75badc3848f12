// @vitest-environment happy-dom
import { beforeEach, expect, test } from "vitest";
import type { Project } from "../../../../../contracts";
import { hasDraft } from "../../core/drafts";
import { DB, S } from "../../core/store";
import { bringBackForm, chooseProject, putAwayForm, uploadForm, uploadTitle } from "./state";

beforeEach(() => {
  delete S.uploadForms;
  DB.projects = ["summer", "autumn"].map((id) => ({ id, title: id, channel: null }) as Project);
});

test("each project keeps the one request that was begun for it", () => {
  chooseProject("summer");
  uploadForm().body = "여름 글";
  // Linked by mistake: the words go along.
  chooseProject("autumn");
  expect([uploadTitle(uploadForm()), uploadForm().body]).toEqual(["autumn", "여름 글"]);

  const sent = uploadForm();
  putAwayForm(sent);
  expect([uploadForm().proj, uploadForm().body]).toEqual([null, ""]);
  uploadForm().body = "단발 글";
  // Refused by the server while somebody has begun to write the next one: both are there.
  bringBackForm(sent);
  expect(uploadForm().body).toBe("단발 글");
  chooseProject("autumn");
  expect(uploadForm().body).toBe("여름 글");
  chooseProject(null);
  expect(uploadForm().body).toBe("단발 글");
});

test("a day or an hour is written work, like words", () => {
  expect(hasDraft()).toBe(false);
  uploadForm().time = "저녁 8시쯤";
  expect(hasDraft()).toBe(true);
});
