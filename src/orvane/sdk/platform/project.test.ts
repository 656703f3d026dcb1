import { expect, test } from "vitest";
import { fakePlatform, json } from "../fake-platform";
import { accounts, validateToken } from "./accounts";
import { projectFacade } from "./project";
import { projects } from "./projects";

const project = projectFacade("p");

test.each([
  { route: "POST /projects/provision", body: { seed_starter: true }, call: () => projects.provision({}) },
  {
    route: "POST /projects/provision",
    body: { seed_starter: false },
    call: () => projects.provision({ seed_starter: false }),
  },
  {
    route: "POST /projects/p/access/invite",
    body: { email: "a@b.c", role: "member" },
    call: () => project.access.invite("a@b.c", "member"),
  },
  {
    route: "POST /projects/p/access/invite",
    body: { email: "a@b.c", role: "member", expires_at: null },
    call: () => project.access.invite("a@b.c", "member", null),
  },
  {
    route: "PUT /projects/p/agents/my%20agent/scope",
    body: { connectors_required: ["a", "b"] },
    call: () =>
      project.setAgentScope("my agent", { connectors_required: [" a", "a", "", "b"], connectors_personal: ["b", "a"] }),
  },
  {
    route: "POST /accounts/tokens",
    body: { name: "n" },
    call: () => accounts.tokens.create({ name: "n", accountId: "" }),
  },
  { route: "GET /accounts/a/audit?limit=0", call: () => accounts.audit.log("a", { limit: 0, q: "" }) },
  { route: "GET /projects/p/sessions", call: () => project.sessions.list({ scope: "visible" }) },
])("$route with $body", async ({ route, body, call }) => {
  const { requests, routes } = fakePlatform();
  await call();
  expect(routes()).toEqual([route]);
  expect(requests[0]?.body).toEqual(body);
});

test("conflicting connector lists are rejected before any request is sent", async () => {
  const { requests } = fakePlatform();
  const scope = { connectors_required: ["a", "b"], connectors_personal: ["a"] };
  await expect(project.setAgentScope("general", scope)).rejects.toThrow("must match");
  expect(requests).toEqual([]);
});

test("the legacy name of the default agent field is normalised", async () => {
  fakePlatform(() => json({ config: { open_code_default_agent: "general" }, kept: 1 }));
  expect(await project.detail()).toMatchObject({ config: { default_agent: "general" }, kept: 1 });
});

test("an invalid token is returned as a result and not reported to onError", async () => {
  const { errors } = fakePlatform(() => json({ message: "Who?" }, 401));
  expect(await validateToken()).toMatchObject({ valid: false, error: { status: 401 } });
  expect(errors).toEqual([]);
});
