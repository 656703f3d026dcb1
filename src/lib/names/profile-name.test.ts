import { expect, test } from "vitest";
import { profileDisplayName, profileInitials } from "./profile-name";

test.each([
  [{ name: "  Mara-Lou  van Lind " }, "Mara-Lou  van Lind", "MV"],
  [{ name: " ", email: "mara.lind@home.example" }, "mara.lind@home.example", "M"],
  [{ name: "" }, "You", "?"],
  [undefined, "You", "?"],
])("%j is shown as %s with the initials %s", (profile, name, initials) => {
  expect([profileDisplayName(profile), profileInitials(profile)]).toEqual([name, initials]);
});
