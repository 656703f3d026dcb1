// @vitest-environment happy-dom
import { act } from "react";
import { expect, test, vi } from "vitest";
import { shownNotices } from "@/lib/notices/notices";
import { installFakeBackend } from "@/store/fake-backend";
import { button, click, renderPage } from "@/ui/test-page";
import { TeamMembersPage } from "./team-members-page";

test("new webhook addresses are also offered if the page was left while a person was being removed", async () => {
  const { take } = installFakeBackend();
  const page = await renderPage(<TeamMembersPage />);
  const ben = { user_id: "ben", email: "ben@example.com", joined_at: "2026-01-02T03:04:05Z", account_role: "member" };
  const team = { account: { name: "Us", role: "owner", canManage: true }, members: [ben], invites: [] };
  await act(async () => (await take("GET /api/account/members")).respond(team));
  await act(() => vi.waitFor(() => button("Remove ben@example.com")));
  await click(button("Remove ben@example.com"));
  await click(button("Remove from the team"));
  await page.unmount();

  (await take("DELETE /api/account/members/ben")).respond({ webhooks: 2 });
  (await take("GET /api/account/members")).respond({ ...team, members: [] });
  const offerTitled = (title: string) =>
    vi.waitFor(() => {
      const notice = shownNotices.get().notices.find((shown) => shown.title === title);
      expect(notice?.action?.label).toBe("Renew addresses");
      return notice?.action;
    });
  (await offerTitled("Remove ben@example.com"))?.run();
  (await take("POST /api/account/webhooks/renew")).respond({ error: "Busy" }, 503);
  (await offerTitled("Renew the webhook addresses?"))?.run();
  await take("POST /api/account/webhooks/renew");
});
