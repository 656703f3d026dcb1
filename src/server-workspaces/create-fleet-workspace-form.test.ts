import { expect, test } from "vitest";
import { newWorkspace } from "./create-fleet-workspace-form";

const bodyOf = (fields: Readonly<Record<string, string>>) =>
  JSON.parse(JSON.stringify(newWorkspace((name) => fields[name] ?? "")));

test("a new workspace has only what was typed", () => {
  const required = { slug: "acme", admin: "ana@example.com" };
  expect(bodyOf(required)).toEqual({ slug: "acme", admins: ["ana@example.com"], members: [] });
  expect(
    bodyOf({ ...required, members: "a@example.com,  b@example.com   @example.com", cap: "12.5", key: "k" }),
  ).toEqual({
    slug: "acme",
    admins: ["ana@example.com"],
    members: ["a@example.com", "b@example.com", "@example.com"],
    cap: 12.5,
    anthropicKey: "k",
  });
  expect(bodyOf({ ...required, cap: "abc" }).cap).toBeNull();
});
