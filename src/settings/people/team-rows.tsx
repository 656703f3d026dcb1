import { Mail, RefreshCw, Trash2 } from "lucide-react";
import { type ReactNode, useState } from "react";
import { currentLanguage, translate } from "@/lib/language/translate";
import { Chip, IconButton, ModalShell, SelectField } from "@/ui";
import {
  ASSIGNABLE_ROLES,
  cancelInvite,
  changeRole,
  type Invite,
  type Member,
  removeMember,
  resendInvite,
  teamRoleLabel,
} from "./team";

/** Runs one change to the team at a time, and reloads the team after it. */
export interface TeamEditor {
  readonly isBusy: boolean;
  /** Runs a change. `title` names it in the notice that shows its error if the user has left the page. */
  change(title: string, request: (attemptId: string) => Promise<unknown>, onDone?: () => void): Promise<void>;
}

/** A row for one person of the team. Read-only if there is no `editor`. */
export function MemberRow({ member, editor }: { readonly member: Member; readonly editor: TeamEditor | undefined }) {
  const { email, account_role: role } = member;
  return (
    <PersonRow
      mark={email?.charAt(0).toUpperCase() || "?"}
      title={email || translate("teamMembers.unknown")}
      detail={translate("teamMembers.joined", { date: localDate(member.joined_at) })}
    >
      {editor && role !== "owner" ? (
        <MemberControls member={member} editor={editor} />
      ) : (
        <Chip outlined>{teamRoleLabel(role)}</Chip>
      )}
    </PersonRow>
  );
}

function MemberControls({ member, editor }: { readonly member: Member; readonly editor: TeamEditor }) {
  const [isConfirming, setConfirming] = useState(false);
  const email = member.email || translate("teamMembers.memberFallback");
  const removeLabel = translate("teamMembers.removeAria", { email });
  const roleLabel = translate("teamMembers.roleFor", { email });
  function removePerson() {
    setConfirming(false);
    void editor.change(removeLabel, () => removeMember(member));
  }
  return (
    <>
      <SelectField
        label={roleLabel}
        value={member.account_role === "admin" ? "admin" : "member"}
        disabled={editor.isBusy}
        onChange={({ target: { value } }) => editor.change(roleLabel, () => changeRole(member, value))}
      >
        {ASSIGNABLE_ROLES.map((role) => (
          <option key={role} value={role}>
            {teamRoleLabel(role)}
          </option>
        ))}
      </SelectField>
      <IconButton
        icon={<Trash2 />}
        label={removeLabel}
        hint={translate("teamMembers.removeHint")}
        disabled={editor.isBusy}
        onClick={() => setConfirming(true)}
      />
      <ModalShell
        open={isConfirming}
        title={removeLabel}
        body={translate("teamMembers.removeConfirm", { email: member.email || translate("teamMembers.thisPerson") })}
        confirmLabel={translate("teamMembers.removeHint")}
        onCancel={() => setConfirming(false)}
        onConfirm={removePerson}
      />
    </>
  );
}

export function InviteRow({ invite, editor }: { readonly invite: Invite; readonly editor: TeamEditor }) {
  const { email } = invite;
  const resendLabel = translate("teamMembers.resendAria", { email });
  const cancelLabel = translate("teamMembers.cancelAria", { email });
  const detail = translate("teamMembers.expires", {
    role: teamRoleLabel(invite.initial_role),
    date: localDate(invite.expires_at),
  });
  return (
    <PersonRow mark={<Mail />} title={email} detail={detail}>
      <IconButton
        icon={<RefreshCw />}
        label={resendLabel}
        hint={translate("teamMembers.resendHint")}
        disabled={editor.isBusy}
        onClick={() => editor.change(resendLabel, () => resendInvite(invite))}
      />
      <IconButton
        icon={<Trash2 />}
        label={cancelLabel}
        hint={translate("teamMembers.cancelHint")}
        disabled={editor.isBusy}
        onClick={() => editor.change(cancelLabel, () => cancelInvite(invite))}
      />
    </PersonRow>
  );
}

interface PersonRowProps {
  readonly mark: ReactNode;
  readonly title: string;
  readonly detail: string;
  readonly children: ReactNode;
}

function PersonRow({ mark, title, detail, children }: PersonRowProps) {
  return (
    <li className="flex items-center gap-3 border-t py-2.5 last:pb-0">
      <span
        aria-hidden="true"
        className="grid size-8 flex-none place-items-center rounded-md bg-raised font-medium text-ink-secondary"
      >
        {mark}
      </span>
      <div className="min-w-0 flex-1">
        <p className="truncate font-medium">{title}</p>
        <p className="truncate text-ink-secondary text-sm">{detail}</p>
      </div>
      <div className="flex flex-none items-center gap-1">{children}</div>
    </li>
  );
}

function localDate(time: string): string {
  return new Date(time).toLocaleDateString(currentLanguage());
}
