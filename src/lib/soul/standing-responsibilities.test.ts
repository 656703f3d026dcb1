import { expect, test } from "vitest";
import { withoutMarkerLines } from "./marked-block";
import { setStandingResponsibilities, standingResponsibilities } from "./standing-responsibilities";

test("replaces the list and keeps the rest of the soul", () => {
  const soul = setStandingResponsibilities("Be kind.", ["Watch  my\ninbox", " "]);
  const edited = setStandingResponsibilities(`${soul}\n\nBe brief.`, ["Plan my week", "Tidy up"]);
  expect(standingResponsibilities(soul)).toEqual(["Watch my inbox"]);
  expect(standingResponsibilities(edited)).toEqual(["Plan my week", "Tidy up"]);
  expect(setStandingResponsibilities(edited, [])).toBe("Be kind.\n\nBe brief.");
});

test("keeps what the user has written into the list's section", () => {
  const soul = setStandingResponsibilities("Be kind.", ["Watch my inbox"])
    .replace("- Watch my inbox", "- Watch  my inbox\n  Only mails from people.")
    .replace("<!-- /goals -->", "\nNever on Sundays.\n<!-- /goals -->");
  const added = setStandingResponsibilities(soul, ["Watch my inbox", "Tidy up"]);
  expect(added).toBe(soul.replace("\n<!-- /goals -->", "\n- Tidy up\n<!-- /goals -->"));
  expect(setStandingResponsibilities(added, [])).toBe("Be kind.\n\nOnly mails from people.\n\nNever on Sundays.");
});

test("text after the list is not shown as part of its last item", () => {
  const soul = setStandingResponsibilities("Be kind.", ["Watch my inbox"]);
  expect(withoutMarkerLines(`${soul}\nBe brief.`)).toMatch(/- Watch my inbox\n\nBe brief\.$/);
});

test("a start marker without an end is ordinary text", () => {
  const soul = "<!-- goals -->\n- my own list\nBe kind.";
  expect(standingResponsibilities(soul)).toEqual([]);
  const edited = setStandingResponsibilities(soul, ["Tidy up"]);
  expect(standingResponsibilities(edited)).toEqual(["Tidy up"]);
  expect(setStandingResponsibilities(edited, [])).toBe(soul);
});
