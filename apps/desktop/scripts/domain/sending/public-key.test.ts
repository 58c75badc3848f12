// @vitest-environment happy-dom
import { expect, it } from "vitest";
import { safeAssetKey } from "../../../backend/commands-public";
import { mailedKey, publicKey } from "./public-key";

it("gives each advertiser's document a name of its own that the server keeps as it is", () => {
  const [boram, haru] = ["0198a000-1111-7222-8333-444455556666", "0198a000-1111-7222-8333-444455557777"];
  const keys = [
    publicKey("proposal", "mail", boram),
    publicKey("proposal", "mail", haru),
    publicKey("proposal", "board", boram),
    publicKey("proposal", "mail", boram, haru),
    publicKey("script", "mail", boram),
    publicKey("proposal", "mail", "담당자@보람상점.example"),
    publicKey("proposal", "mail", "담당자@하루공방.example"),
    publicKey("proposal", "a-purpose-that-takes-all-the-room-there-is-in-a-name", boram),
    publicKey("proposal", "mail", ""),
    publicKey("proposal", "mail", undefined),
  ];
  expect(new Set(keys).size).toBe(keys.length);
  for (const key of keys) expect(safeAssetKey(key)).toBe(key);
  expect(keys[0]).toMatch(/^proposal-/);
  // A newer document takes the older one's place.
  expect(publicKey("proposal", "mail", boram)).toBe(keys[0]);
});

it("lets nobody work out where the papers for a typed address stand, and sends it the same ones twice", () => {
  const [boram, haru] = ["a@boram.example", "a@haru.example"].map((email) => ({ brand: email, email }));
  if (!boram || !haru) return;
  const key = mailedKey("proposal", boram);
  expect(mailedKey("proposal", { ...boram, email: " A@boram.example" })).toBe(key);
  expect(mailedKey("proposal", haru)).not.toBe(key);
  expect(key).not.toBe(publicKey("proposal", "mail", boram.email));
  expect(mailedKey("proposal", { ...boram, id: "boram" })).toBe(publicKey("proposal", "mail", "boram"));
});
