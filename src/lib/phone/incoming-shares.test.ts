import { expect, test } from "vitest";
import { parseSharePayload } from "./incoming-shares";

test.each([
  [
    { title: " Tea ", text: "How to brew it" },
    { text: "Tea\nHow to brew it", uris: [] },
  ],
  [
    { title: "Tea", text: "Tea for two" },
    { text: "Tea for two", uris: [] },
  ],
  [{ title: "Tea" }, { text: "Tea", uris: [] }],
  [{ uris: "file://a\r\n\n file://b " }, { text: "", uris: ["file://a", "file://b"] }],
  [{ text: " ", uris: ["file://a"] }, undefined],
  [null, undefined],
])("%j is read as %j", (detail, payload) => {
  expect(parseSharePayload(detail)).toEqual(payload);
});
