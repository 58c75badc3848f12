import { expect, test } from "vitest";
import { BACKEND_ERROR, BackendError, toBackendError } from "../../backend/errors";
import { reasonOf } from "./reason";

const broken = toBackendError(new TypeError("Failed to fetch"), { fallbackCode: BACKEND_ERROR.UNAVAILABLE });

test.each([
  [broken, "서버가 응답하지 않았어요"],
  [new BackendError(BACKEND_ERROR.UNAVAILABLE), "서버가 응답하지 않았어요"],
  [new TypeError("Failed to fetch"), "서버가 응답하지 않았어요"],
  [new Error("하루에 보낼 수 있는 수를 넘었어요"), "하루에 보낼 수 있는 수를 넘었어요"],
  [
    new BackendError(BACKEND_ERROR.INVALID_ARGUMENT, { message: "Invalid phone" }),
    "입력한 값이 형식에 맞지 않아요",
  ],
  [new TypeError("x is not a function"), "알 수 없는 문제가 생겼어요"],
  [undefined, "알 수 없는 문제가 생겼어요"],
])("%s is told as %j", (error, reason) => {
  expect(reasonOf(error)).toBe(reason);
});
