import { expect, test } from "vitest";
import { snapshotUrl } from "./snapshot-url";
import { browserUserAgent } from "./user-agents";

test.each([
  [" Example.com ", "https://example.com/"],
  ["example.com:8080/a", "https://example.com:8080/a"],
  ["http://example.com/a b", "http://example.com/a%20b"],
  ["localhost:3000", "http://localhost:3000/"],
  ["shop.localhost/cart", "http://shop.localhost/cart"],
  ["127.0.0.1:80?a", "http://127.0.0.1/?a"],
  ["[::1]:8080", "http://[::1]:8080/"],
  ["localhost.example.com", "https://localhost.example.com/"],
])("loads %s as %s", (typed, address) => {
  expect(snapshotUrl(typed)).toBe(address);
});

test.each([
  ["  ", "Enter a website's address"],
  [undefined, "Enter a website's address"],
  ["not a website", "That isn't a website address"],
  ["https://", "That isn't a website address"],
  ["ftp://example.com", "Only http and https websites can be imported"],
  ["mailto:someone@example.com", "Only http and https websites can be imported"],
  ["file:///etc/passwd", "Only http and https websites can be imported"],
  ["https://me:secret@example.com", "Leave the user name and password out of the address"],
])("refuses %s", (typed, message) => {
  expect(() => snapshotUrl(typed)).toThrow(message);
});

test("the user agent names the browser's engine only", () => {
  const engine =
    "Mozilla/5.0 (X11; Linux x86_64) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/156.0.0.0 Safari/537.36";
  expect(browserUserAgent(engine.replace("Chrome", "OurApp/1.2 Chrome").concat(" Edg/156"))).toBe(engine);
  expect(browserUserAgent()).toBe("");
});
