import { isRecord } from "@shared/values/is-record";
import { UserPlus } from "lucide-react";
import { type KeyboardEvent, useState } from "react";
import { isImeComposing } from "@/lib/keyboard/composition";
import { continueSentence, translate } from "@/lib/language/translate";
import { useLoading } from "@/lib/loading/use-loading";
import { useAction } from "@/lib/local-api/use-action";
import { type NoticeAction, type NoticeContent, showError } from "@/lib/notices/notices";
import { Button, ErrorLine, LoadedView, ModalShell, SegmentedControl, SettingsCard, Spinner, TextField } from "@/ui";
import { ASSIGNABLE_ROLES, fetchTeam, invitePerson, renewWebhooks, type Team, teamRoleLabel } from "./team";
import { InviteRow, MemberRow, type TeamEditor } from "./team-rows";

const POLL_MS = 10_000;

/** The people who share the account, and the open invitations. */
export function TeamMembersPage() {
  const team = useLoading(fetchTeam, { pollMs: POLL_MS });
  return (
    <LoadedView of={team} loading={translate("teamMembers.loading")}>
      {(known) => <TeamMembers team={known} reload={team.reload} />}
    </LoadedView>
  );
}

function TeamMembers({ team, reload }: { readonly team: Team; readonly reload: () => Promise<void> }) {
  const [isOffering, setOffering] = useState(false);
  const action = useAction<TeamChange>({ doneNotice: renewalNotice });
  const editor: TeamEditor = {
    isBusy: action.isRunning,
    change: (title, request, onDone) =>
      action.run(
        async (attemptId) => ({ title, mayKnowWebhooks: mayKnowWebhooks(await request(attemptId).finally(reload)) }),
        (change) => {
          if (change.mayKnowWebhooks) setOffering(true);
          onDone?.();
        },
        { title },
      ),
  };
  function renewWebhookAddresses() {
    setOffering(false);
    renewalAction().run();
  }
  const { account, members, invites } = team;
  const canManage = account.canManage;
  const rights = canManage
    ? translate("teamMembers.canManage")
    : translate("teamMembers.cannotManage", { role: continueSentence(teamRoleLabel(account.role)) });
  return (
    <>
      <div>
        <h3 className="truncate font-semibold text-lg">{account.name || translate("teamMembers.yourTeam")}</h3>
        <p className="text-ink-secondary text-sm">{`${translate("teamMembers.intro")} ${rights}`}</p>
        {canManage && <InviteBar editor={editor} />}
        <ErrorLine text={action.error} />
      </div>
      <SettingsCard title={translate("teamMembers.members", { count: members.length })}>
        <ul>
          {members.map((member) => (
            <MemberRow key={member.user_id} member={member} editor={canManage ? editor : undefined} />
          ))}
        </ul>
      </SettingsCard>
      {canManage && invites.length > 0 && (
        <SettingsCard title={translate("teamMembers.invited")}>
          <ul>
            {invites.map((invite) => (
              <InviteRow key={invite.invite_id} invite={invite} editor={editor} />
            ))}
          </ul>
        </SettingsCard>
      )}
      <ModalShell
        open={isOffering}
        title={translate("teamMembers.renewTitle")}
        body={translate("teamMembers.renewBody")}
        confirmLabel={translate("teamMembers.renewConfirm")}
        onCancel={() => setOffering(false)}
        onConfirm={renewWebhookAddresses}
      />
    </>
  );
}

interface TeamChange {
  readonly title: string;
  /** Whether the change has removed a person who may know the addresses of active webhooks. */
  readonly mayKnowWebhooks: boolean;
}

function mayKnowWebhooks(response: unknown): boolean {
  return isRecord(response) && Number(response.webhooks) > 0;
}

/**
 * Offers to renew the addresses of webhooks that the removed person may know. It is a notice, so that the offer remains
 * if the user leaves the page before the removal is confirmed.
 */
function renewalNotice(change: TeamChange): NoticeContent | undefined {
  if (!change.mayKnowWebhooks) return undefined;
  return {
    title: change.title,
    text: translate("teamMembers.renewBody"),
    shownMs: Number.POSITIVE_INFINITY,
    action: renewalAction(),
  };
}

/**
 * Renews the webhooks' addresses. If that fails, offers it again, because the removed person could still start the
 * bots.
 */
function renewalAction(): NoticeAction {
  const offerAgain = (error: unknown) =>
    showError(error, {
      title: translate("teamMembers.renewTitle"),
      shownMs: Number.POSITIVE_INFINITY,
      action: renewalAction(),
    });
  return { label: translate("teamMembers.renewConfirm"), run: () => void renewWebhooks().catch(offerAgain) };
}

function InviteBar({ editor }: { readonly editor: TeamEditor }) {
  const [email, setEmail] = useState("");
  const [role, setRole] = useState<(typeof ASSIGNABLE_ROLES)[number]>("member");
  const [isInviting, setInviting] = useState(false);
  const invite = () =>
    editor.change(
      `${translate("teamMembers.invite")}: ${email}`,
      (attemptId) => {
        setInviting(true);
        return invitePerson(email, role, attemptId).finally(() => setInviting(false));
      },
      () => setEmail((current) => (current === email ? "" : current)),
    );
  function inviteOnEnter(event: KeyboardEvent) {
    if (event.key === "Enter" && !isImeComposing(event.nativeEvent)) void invite();
  }
  return (
    <div className="mt-4 flex flex-wrap gap-2">
      <TextField
        type="email"
        className="min-w-0 grow basis-56"
        label={translate("teamMembers.emailAria")}
        placeholder="name@example.com"
        value={email}
        onChange={({ target }) => setEmail(target.value)}
        onKeyDown={inviteOnEnter}
      />
      <div className="flex gap-2">
        <SegmentedControl
          label={translate("teamMembers.roleAria")}
          options={ASSIGNABLE_ROLES.map((value) => ({ value, label: teamRoleLabel(value) }))}
          value={role}
          onChange={setRole}
        />
        <Button
          variant="accent"
          size="large"
          icon={isInviting ? <Spinner className="text-current" /> : <UserPlus />}
          disabled={editor.isBusy || email.trim() === ""}
          onClick={invite}
        >
          {translate("teamMembers.invite")}
        </Button>
      </div>
    </div>
  );
}
