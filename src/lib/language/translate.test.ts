import { afterEach, describe, expect, test } from "vitest";
import {
  continueSentence,
  currentLanguage,
  LANGUAGE_TABLES,
  matchLanguage,
  setLanguage,
  translate,
  translateOr,
} from "./translate";

afterEach(() => setLanguage("en"));

test.each([
  ["de-AT", "de"],
  ["pt-BR", "pt-br"],
  ["pt-PT", "pt"],
  ["pt_BR", "en"], // only a hyphen separates subtags, so this is an unknown language
  ["zh-Hant-HK", "zh-hant"],
  ["zh-HK", "zh-hk"],
  ["zh-Hans-CN", "zh"],
  ["fil-PH", "en"],
  ["", "en"],
  [undefined, "en"],
])("the language tag %s selects %s", (tag, code) => {
  expect(matchLanguage(tag, LANGUAGE_TABLES)).toBe(code);
});

test("a language applies once it has loaded and falls back to English for missing keys", async () => {
  await setLanguage("de-DE");
  expect([currentLanguage(), translate("common.save"), translate("rooms.new")]).toEqual(["de", "Speichern", "New"]);
  await setLanguage(undefined);
  expect(translate("common.save")).toBe("Save");
});

test("the language that was asked for last becomes current, whichever loads first", async () => {
  const french = setLanguage("fr");
  const german = setLanguage("de");
  // English needs no loading, so it is ready before the others.
  const english = setLanguage("en");
  await Promise.all([french, german, english]);
  expect(currentLanguage()).toBe("en");
});

describe("placeholders", () => {
  test("are replaced everywhere in one pass, and inserted values are not expanded", () => {
    expect(translate("chat.openThreadOn", { title: "{name}", name: "$&" })).toBe("Open #{name} on $&");
    expect(translate("connectors.disconnectConfirm", { identity: "work", service: "Mail" })).toBe(
      "Disconnect work from Mail? Only this Mail account will be revoked. Your other Mail accounts will stay connected.",
    );
    expect(translate("chat.usage.turnsMany", { count: 1500 })).toBe("1500 turns");
  });

  test("without a value stay visible", () => {
    expect(translate("chat.usage.turnsMany")).toBe("{count} turns");
  });
});

test("continueSentence keeps the capital of German nouns", async () => {
  await setLanguage("en");
  expect(continueSentence(translate("teamMembers.role.member"))).toBe("member");
  await setLanguage("de");
  expect(continueSentence(translate("teamMembers.role.member"))).toBe("Mitglied");
});

test("translateOr translates a known key and returns the fallback for an unknown one", async () => {
  await setLanguage("de");
  expect(translateOr("approval.action.deny", "Deny it")).toBe("Ablehnen");
  expect(translateOr("approval.held.somethingNew", "The host held this.")).toBe("The host held this.");
  expect(translateOr("toString", "The host held this.")).toBe("The host held this.");
  expect(translateOr("", undefined)).toBeUndefined();
});
