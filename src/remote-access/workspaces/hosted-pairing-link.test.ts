import { expect, test } from "vitest";
import { isHostedPairingLink } from "./hosted-pairing-link";

test.each([
  [" https://bots.example.com/pair#code=ABCD-EFGH-JKLM ", true],
  ["HTTPS://bots.example.com:8443/pair/#from=mail&code=ABCD", true],
  ["https://bots.example.com/pair?code=ABCD", false],
  ["https://bots.example.com/pair?from=mail#code=ABCD", false],
  ["https://mara@bots.example.com/pair#code=ABCD", false],
  ["http://bots.example.com/pair#code=ABCD", false],
  ["https://bots.example.com/pairing#code=ABCD", false],
  ["https://bots.example.com\\pair#code=ABCD", false],
  ["https://bots.example.com/pair#code=AB CD", false],
  ["https://bots.example.com/pair#code=%20", false],
  ["https://bots.example.com/pair#code=%E0%A4%A", false],
  ["https://bots.example.com/pair#barcode=ABCD", false],
])("%s is a pairing link: %s", (link, isLink) => {
  expect(isHostedPairingLink(link)).toBe(isLink);
});
