import { expect, test } from "vitest";
import { updatePhaseLabel } from "./update-phase";

test("update labels name the next step, with no double space when the version is unknown", () => {
  expect(updatePhaseLabel("downloading", { percent: 37.6 })).toBe("Downloading… 38%");
  expect(updatePhaseLabel("available", { version: "2.0" })).toBe("Version 2.0 available — download");
  expect(updatePhaseLabel("available", {})).toBe("Version available — download");
  expect(updatePhaseLabel("downloaded", { version: "2.0", installMode: "handoff" })).toBe(
    "Version 2.0 ready — install",
  );
  expect(updatePhaseLabel("error", { message: " " })).toBe("Update failed — try again");
});
