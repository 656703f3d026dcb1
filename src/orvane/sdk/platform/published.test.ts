import { afterEach, expect, test, vi } from "vitest";
import { fakePlatform, json } from "../fake-platform";
import { billing } from "./billing";
import { marketplace } from "./marketplace";
import { projectFacade } from "./project";
import { sandboxShares } from "./sandbox-shares";

const { files, git, changeRequests, apps, gateway } = projectFacade("p");
const { deployments, artifacts, access } = apps;
const { sessionCosts, checkout, subscription, credits } = billing;
const P = "/projects/p";

afterEach(() => vi.unstubAllGlobals());

/** Each operation with the request that it sends. */
const REQUESTS: readonly [request: string, body: unknown, call: () => Promise<unknown>][] = [
  [`GET ${P}/files?ref=r&path=a+b`, undefined, () => files.list({ ref: "r", path: "a b" })],
  [`GET ${P}/files/content?path=a`, undefined, () => files.read("a")],
  [`GET ${P}/files/search?q=a&content=1`, undefined, () => files.search("a", { content: true, limit: 0 })],
  [`GET ${P}/files/history?path=a&limit=5&skip=0`, undefined, () => files.history("a", { limit: 5, skip: 0 })],
  [`GET ${P}/commits`, undefined, () => git.commits()],
  [`GET ${P}/commits/a%2Fb`, undefined, () => git.commit("a/b")],
  [`GET ${P}/commits/a%2Fb/diff`, undefined, () => git.commitDiff("a/b")],
  [`GET ${P}/branches`, undefined, () => git.branches()],
  [`GET ${P}/version-diff?from=a&into=b`, undefined, () => git.versionDiff({ from: "a", into: "b" })],
  [`POST ${P}/git/collaborators`, { github_username: "ada", permission: "write" }, () => git.inviteCollaborator("ada")],
  [`GET ${P}/change-requests`, undefined, () => changeRequests.list()],
  [`GET ${P}/change-requests/1`, undefined, () => changeRequests.get("1")],
  [`GET ${P}/change-requests/1/diff`, undefined, () => changeRequests.diff("1")],
  [`GET ${P}/change-requests/1/merge-preview`, undefined, () => changeRequests.mergePreview("1")],
  [`POST ${P}/change-requests`, { title: "t" }, () => changeRequests.open({ title: "t" })],
  [`POST ${P}/change-requests/1/merge`, {}, () => changeRequests.merge("1")],
  [`POST ${P}/change-requests/1/close`, {}, () => changeRequests.close("1")],
  [`POST ${P}/change-requests/1/reopen`, {}, () => changeRequests.reopen("1")],
  [`POST ${P}/change-requests/1/request-changes`, { feedback: "f" }, () => changeRequests.requestChanges("1", "f")],

  [`GET ${P}/apps`, undefined, () => apps.list()],
  [`POST ${P}/apps`, { slug: "s" }, () => apps.create({ slug: "s" })],
  [`GET ${P}/apps/s`, undefined, () => apps.get("s")],
  [`PATCH ${P}/apps/s`, { name: "n" }, () => apps.update("s", { name: "n" })],
  [`DELETE ${P}/apps/s`, undefined, () => apps.remove("s")],
  [`GET ${P}/apps/s/access`, undefined, () => access.get("s")],
  [`PATCH ${P}/apps/s/access`, { mode: "m" }, () => access.update("s", { mode: "m" })],
  [`POST ${P}/apps/s/access-session`, {}, () => access.session("s")],
  [`POST ${P}/apps/artifacts`, { kind: "k" }, () => artifacts.register({ kind: "k" })],
  [`POST ${P}/apps/artifacts/a/finalize`, { sha256: "0" }, () => artifacts.finalize("a", { sha256: "0" })],
  [`POST ${P}/apps/s/deployments`, { a: 1 }, () => deployments.create("s", { a: 1 })],
  [`GET ${P}/apps/s/deployments`, undefined, () => deployments.list("s")],
  [`GET ${P}/apps/s/deployments/d`, undefined, () => deployments.get("s", "d")],
  [`GET ${P}/apps/s/deployments/d/logs?after=0`, undefined, () => deployments.logs("s", "d", { after: 0 })],
  [`POST ${P}/apps/s/start`, {}, () => apps.start("s")],
  [`POST ${P}/apps/s/stop`, {}, () => apps.stop("s")],
  [`POST ${P}/apps/s/rollback`, { deployment_id: "d" }, () => apps.rollback("s", "d")],

  ["GET /p/share?sandbox_id=b", undefined, () => sandboxShares.list("b")],
  ["POST /p/share", { sandbox_id: "b", port: 80 }, () => sandboxShares.create({ sandboxId: "b", port: 80 })],
  ["DELETE /p/share/a%2Fb?sandbox_id=b", undefined, () => sandboxShares.revoke("b", "a/b")],

  ["GET /billing/account-state?skip_cache=true", undefined, () => billing.accountState({ skipCache: true })],
  ["GET /billing/account-state/minimal", undefined, () => billing.accountStateMinimal()],
  [
    "GET /billing/transactions?offset=0&type_filter=a%2Cb",
    undefined,
    () => billing.transactions({ offset: 0, typeFilter: ["a", "b"] }),
  ],
  ["GET /billing/transactions/summary?days=7", undefined, () => billing.transactionsSummary({ days: 7 })],
  ["GET /billing/credit-breakdown", undefined, () => billing.creditBreakdown()],
  ["GET /billing/usage-history", undefined, () => billing.usageHistory()],
  ["GET /usage?start=s&group_by=day", undefined, () => billing.usageRollup({ start: "s", groupBy: "day" })],
  ["GET /usage?account_id=a", undefined, () => billing.usageRollup({ groupBy: "month", accountId: "a" })],
  ["GET /billing/tier-configurations", undefined, () => billing.tierConfigurations()],
  [
    "GET /usage/session-costs?account_id=a&project_id=p&from=f&limit=0",
    undefined,
    () => sessionCosts.list({ limit: 0, from: "f", projectId: "p", accountId: "a" }),
  ],
  ["GET /usage/session-costs/a%2Fb", undefined, () => sessionCosts.get("a/b")],
  [
    "POST /billing/create-checkout-session",
    { tier_key: "t", success_url: "s", cancel_url: "c" },
    () => checkout.createSession({ tierKey: "t", successUrl: "s", cancelUrl: "c" }),
  ],
  [
    "POST /billing/confirm-checkout-session",
    { account_id: "a", session_id: "s" },
    () => checkout.confirmSession("s", "a"),
  ],
  ["POST /billing/create-portal-session", { return_url: "u" }, () => subscription.createPortalSession("u")],
  ["POST /billing/cancel-subscription", { account_id: "a", feedback: "f" }, () => subscription.cancel("f", "a")],
  ["POST /billing/reactivate-subscription", { account_id: "a" }, () => subscription.reactivate("a")],
  ["POST /billing/schedule-downgrade", { target_tier_key: "t" }, () => subscription.scheduleDowngrade("t")],
  ["POST /billing/cancel-scheduled-change", {}, () => subscription.cancelScheduledChange()],
  ["GET /billing/proration-preview?new_price_id=p", undefined, () => subscription.prorationPreview("p")],
  [
    "POST /billing/purchase-credits",
    { amount: 5, success_url: "s", cancel_url: "c" },
    () => credits.purchase({ amount: 5, successUrl: "s", cancelUrl: "c" }),
  ],
  ["GET /billing/auto-topup/settings", undefined, () => credits.autoTopupSettings()],
  [
    "POST /billing/auto-topup/configure",
    { account_id: "a", enabled: false },
    () => credits.configureAutoTopup({ accountId: "a", enabled: false }),
  ],

  [`GET ${P}/gateway/routing-policy`, undefined, () => gateway.routing.get()],
  [`PUT ${P}/gateway/routing-policy`, { a: 1 }, () => gateway.routing.set({ a: 1 })],
  [`DELETE ${P}/gateway/routing-policy`, undefined, () => gateway.routing.reset()],
  [`POST ${P}/gateway/routing-policy/preview`, { a: 1 }, () => gateway.routing.preview({ a: 1 })],
  [`GET ${P}/gateway/logs?ok=false`, undefined, () => gateway.logs({ limit: 0, ok: false })],
  [`GET ${P}/gateway/logs/l`, undefined, () => gateway.log("l")],
  [`GET ${P}/gateway/overview`, undefined, () => gateway.overview(0)],
  [`GET ${P}/gateway/series?days=7`, undefined, () => gateway.series(7)],
  [`GET ${P}/gateway/breakdown`, undefined, () => gateway.breakdown()],
  [`GET ${P}/gateway/sessions`, undefined, () => gateway.sessions()],
  [`GET ${P}/gateway/errors`, undefined, () => gateway.errors()],
  [`GET ${P}/gateway/budgets`, undefined, () => gateway.budgets()],
  [`PUT ${P}/gateway/budgets`, { a: 1 }, () => gateway.setBudget({ a: 1 })],
  [`DELETE ${P}/gateway/budgets/b`, undefined, () => gateway.deleteBudget("b")],
  [`GET ${P}/gateway/keys`, undefined, () => gateway.keys()],
  [`POST ${P}/gateway/keys`, { name: "n" }, () => gateway.createKey("n")],
  [`DELETE ${P}/gateway/keys/k`, undefined, () => gateway.revokeKey("k")],
  [`POST ${P}/gateway/playground`, { prompt: "p", models: ["m"] }, () => gateway.playground("p", ["m"], "")],

  [
    "GET /marketplace/items?query=tea&limit=60&offset=0",
    undefined,
    () => marketplace.items({ query: "tea", limit: 60, offset: 0 }),
  ],
  ["GET /marketplace/items/a%2Fb", undefined, () => marketplace.item("a/b")],
  ["GET /marketplace/items/a%2Fb/file?path=c", undefined, () => marketplace.itemFile("a/b", "c")],
  ["GET /marketplace/marketplaces", undefined, () => marketplace.marketplaces()],
  ["GET /marketplace/marketplaces/featured", undefined, () => marketplace.featured()],
  ["GET /marketplace/sources", undefined, () => marketplace.sources.list()],
  ["POST /marketplace/sources", { address: "a" }, () => marketplace.sources.add({ address: "a" })],
  ["DELETE /marketplace/sources/a%2Fb", undefined, () => marketplace.sources.remove("a/b")],
];

test.each(REQUESTS)("%s with %j", async (request, body, call) => {
  const { requests, routes } = fakePlatform();
  await call();
  expect(routes()).toEqual([request]);
  expect(requests[0]?.body).toEqual(body);
});

test("some operations answer only a part of the response", async () => {
  const response = { apps: [1], deployments: [2], shares: [3] };
  fakePlatform(() => json(response));
  expect(await Promise.all([apps.list(), deployments.list("s"), sandboxShares.list("b")])).toEqual([[1], [2], [3]]);
  fakePlatform(() => json({}));
  expect(await sandboxShares.list("b")).toEqual([]);
});

test.each([
  { status: 401, message: "Who?", isDefault: true },
  { status: 404, message: "Billing is not enabled here", isDefault: true },
  { status: 404, message: "Not found", isDefault: false },
  { status: 400, message: "No", isDefault: false },
])("without billing ($status $message), the account has no plan: $isDefault", async (answer) => {
  const { errors } = fakePlatform(() => json({ message: answer.message }, answer.status));
  const state = billing.accountState();
  if (answer.isDefault)
    await expect(state).resolves.toMatchObject({ credits: { can_run: false }, tier: { name: "none" } });
  else await expect(state).rejects.toThrow(answer.message);
  expect(errors).toEqual([]);
});

test("an archive goes to the storage service without our token, and is finalized with its digest", async () => {
  const upload = { url: "https://storage.test/a", max_bytes: 3 };
  const { requests } = fakePlatform(() => json({ artifact: { artifact_id: "a" }, upload }));
  const put = vi.fn(async () => new Response());
  vi.stubGlobal("fetch", put);
  const onProgress = vi.fn();
  await artifacts.uploadArchive(new TextEncoder().encode("abc"), { onProgress });
  const headers = { "content-type": "application/gzip", "x-upsert": "false" };
  expect(put).toHaveBeenCalledWith(upload.url, expect.objectContaining({ method: "PUT", headers }));
  expect(requests.map(({ body }) => body)).toEqual([
    { kind: "archive", media_type: "application/gzip" },
    { sha256: "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad", size_bytes: 3 },
  ]);
  expect(onProgress.mock.calls).toEqual([
    [0, 3],
    [3, 3],
  ]);

  onProgress.mockClear();
  const tooLarge = artifacts.uploadArchive(new Blob(["abcd"]), { onProgress });
  await expect(tooLarge).rejects.toThrow("App artifact exceeds 3 bytes");
  expect(onProgress).not.toHaveBeenCalled();
});

test("a repository's archive is downloaded as it is", async () => {
  fakePlatform();
  const download = vi.fn(async () => new Response("zip"));
  vi.stubGlobal("fetch", download);
  expect(await (await files.archive("main")).text()).toBe("zip");
  const options = { headers: { Authorization: "Bearer secret" } };
  expect(download).toHaveBeenCalledWith(`https://platform.test/v1${P}/files/archive?ref=main`, options);
  download.mockResolvedValue(new Response("", { status: 403 }));
  await expect(files.archive()).rejects.toThrow("Failed to download (HTTP 403)");
});
