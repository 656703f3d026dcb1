import type { FormEvent } from "react";
import { parseAmount } from "@/lib/language/parse-amount";
import { translate } from "@/lib/language/translate";
import type { Action } from "@/lib/local-api/use-action";
import { Button, ErrorLine, Field, TextField } from "@/ui";
import { createWorkspace, type FleetLog, type NewWorkspace } from "./fleet";

export interface CreateFleetWorkspaceFormProps {
  /** The parent domain of the new workspace's address. */
  readonly domain: string;
  readonly disabled: boolean;
  /** The action that sends the request. The page keeps the form open while it runs, so that an error can be shown. */
  readonly creation: Action<CreatedWorkspace>;
  readonly onCreated: (created: CreatedWorkspace) => void;
}

export interface CreatedWorkspace {
  readonly log: FleetLog;
  /** The link with which the workspace's administrator signs in. */
  readonly pairingLink: string;
}

export function CreateFleetWorkspaceForm({ domain, disabled, creation, onCreated }: CreateFleetWorkspaceFormProps) {
  const { isRunning, error, run } = creation;
  function create(event: FormEvent<HTMLFormElement>) {
    event.preventDefault();
    const fields = new FormData(event.currentTarget);
    const field = (name: string) => String(fields.get(name) ?? "").trim();
    const admin = field("admin");
    const workspace = newWorkspace(field);
    const pairingLink = `https://${workspace.slug}.${domain}/pair?email=${encodeURIComponent(admin)}`;
    void run(async (attemptId) => ({ log: await createWorkspace(workspace, attemptId), pairingLink }), onCreated);
  }
  return (
    <form className="grid grid-cols-1 gap-4 border-y py-4" onSubmit={create}>
      <fieldset disabled={disabled || isRunning} className="grid grid-cols-1 items-start gap-4 sm:grid-cols-2">
        <Field label={translate("workspaces.name")}>
          {(id) => (
            <TextField
              id={id}
              name="slug"
              required
              pattern="[a-z][a-z0-9\-]{1,30}"
              placeholder="acme"
              autoCapitalize="none"
              autoComplete="off"
              spellCheck={false}
              trailing={<span className="max-w-1/2 truncate text-ink-secondary">.{domain}</span>}
            />
          )}
        </Field>
        <Field label={translate("workspaces.adminEmail")}>
          {(id) => <TextField id={id} name="admin" type="email" required autoComplete="off" />}
        </Field>
        <Field label={translate("workspaces.members")}>
          {(id) => (
            <TextField
              id={id}
              name="members"
              placeholder="ana@example.com, @example.com"
              autoCapitalize="none"
              autoComplete="off"
              spellCheck={false}
            />
          )}
        </Field>
        <Field label={translate("workspaces.cap")}>
          {(id) => <TextField id={id} name="cap" inputMode="decimal" placeholder="50" autoComplete="off" />}
        </Field>
        <div className="sm:col-span-2">
          <Field label={translate("workspaces.anthropicKey")}>
            {(id) => (
              <TextField id={id} name="key" type="password" placeholder="sk-ant-…" autoComplete="new-password" />
            )}
          </Field>
        </div>
      </fieldset>
      <div>
        <p className="text-ink-secondary text-sm">{translate("workspaces.createHint")}</p>
        <ErrorLine text={error} />
      </div>
      <Button
        type="submit"
        variant="accent"
        size="large"
        className="justify-self-start"
        busy={isRunning}
        disabled={disabled}
      >
        {translate(isRunning ? "workspaces.creating" : "workspaces.create")}
      </Button>
    </form>
  );
}

/** Reads the form's fields, trimmed. Blank optional fields are left out. */
export function newWorkspace(field: (name: string) => string): NewWorkspace {
  const [cap, anthropicKey] = [field("cap"), field("key")];
  return {
    slug: field("slug").toLowerCase(),
    admins: [field("admin")],
    members: field("members")
      .split(/[\s,]+/)
      .filter((member) => member !== ""),
    ...(cap && { cap: parseAmount(cap) }),
    ...(anthropicKey && { anthropicKey }),
  };
}
