import { Trash2 } from "lucide-react";
import { useRef, useState } from "react";
import { translate } from "@/lib/language/translate";
import { useNamedAction } from "@/lib/local-api/use-named-action";
import { Button, ErrorLine, TextField, useFocusAfterAction } from "@/ui";
import { changeUser, type FleetLog, type UserChange } from "./fleet";

export interface FleetWorkspaceUsersProps {
  readonly slug: string;
  readonly onChanged: (log: FleetLog) => void;
}

/** Adds and removes the people who may sign in to a workspace. */
export function FleetWorkspaceUsers({ slug, onChanged }: FleetWorkspaceUsersProps) {
  const [email, setEmail] = useState("");
  const [chatOnly, setChatOnly] = useState(false);
  const { running, error, run } = useNamedAction<UserChange["action"]>({
    title: translate("workspaces.usersTitle", { slug }),
  });
  const controls = useRef<HTMLDivElement>(null);
  useFocusAfterAction(running !== undefined, controls);

  const buttonProps = (action: UserChange["action"]) => ({
    busy: running === action,
    disabled: running !== action && (running !== undefined || email.trim() === ""),
    onClick: () =>
      run(action, async () => {
        onChanged(await changeUser(slug, { action, email: email.trim(), chatOnly }));
        setEmail("");
      }),
  });
  return (
    <section className="border-t pt-4">
      <h4 className="font-medium">{translate("workspaces.usersTitle", { slug })}</h4>
      <div ref={controls} className="mt-2 flex flex-wrap items-center gap-x-3 gap-y-2">
        <TextField
          label={translate("workspaces.email")}
          placeholder="ana@example.com, @example.com"
          autoCapitalize="none"
          autoComplete="off"
          spellCheck={false}
          className="min-w-0 flex-1 basis-56"
          disabled={running !== undefined}
          value={email}
          onChange={({ target }) => setEmail(target.value)}
        />
        <label className="flex items-center gap-2">
          <input
            type="checkbox"
            disabled={running !== undefined}
            checked={chatOnly}
            onChange={({ target }) => setChatOnly(target.checked)}
          />
          {translate("workspaces.chatOnly")}
        </label>
        <div className="flex gap-2">
          <Button size="large" {...buttonProps("add")}>
            {translate(running === "add" ? "workspaces.working" : "workspaces.addUser")}
          </Button>
          <Button size="large" icon={<Trash2 className="text-danger" />} {...buttonProps("remove")}>
            {translate(running === "remove" ? "workspaces.working" : "workspaces.removeUser")}
          </Button>
        </div>
      </div>
      <ErrorLine text={error} />
    </section>
  );
}
