import { expect, test } from "vitest";
import { withAppFrameAncestor } from "./frame-ancestors";

test.each([
  ["frame-ancestors *", "frame-ancestors * app://home"],
  [
    "default-src 'self';  Frame-Ancestors  'self' * ; img-src *",
    "default-src 'self';  Frame-Ancestors 'self' * app://home; img-src *",
  ],
  ["frame-ancestors https://one.example", "frame-ancestors https://one.example"],
  ["frame-ancestors * app://home", "frame-ancestors * app://home"],
])("a policy of “%s” becomes “%s”", (value, expected) => {
  const headers = [
    { name: "X-Other", value: "frame-ancestors *" },
    { name: "Content-Security-Policy", value },
  ];
  expect(withAppFrameAncestor(headers, "app://home")).toEqual([
    headers[0],
    { name: headers[1]?.name, value: expected },
  ]);
});
