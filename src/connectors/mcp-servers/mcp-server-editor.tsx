import { type SubmitEvent, useEffect, useRef, useState } from "react";
import { normalizingProps } from "@/lib/keyboard/normalize-typed";
import { translate } from "@/lib/language/translate";
import { Button, Field, SegmentedControl, SelectField, TextArea, TextField } from "@/ui";
import { EMPTY_MCP_FORM, type McpServerForm, mcpServerToForm } from "./mcp-form";
import type { McpServer } from "./mcp-server";

const NAME_MAX = 32;

/** Turns off text correction for fields that contain code or secrets. */
const CODE_PROPS = { autoCapitalize: "off", autoComplete: "off", autoCorrect: "off", spellCheck: false } as const;

interface McpServerEditorProps {
  /** The listed server to change; undefined for a new one. */
  readonly server: McpServer | undefined;
  readonly isSaving: boolean;
  /** Whether any operation is in progress. */
  readonly isBusy: boolean;
  readonly onCancel: () => void;
  readonly onSave: (form: McpServerForm, server: McpServer | undefined) => void;
}

export function McpServerEditor({ server, isSaving, isBusy, onCancel, onSave }: McpServerEditorProps) {
  const [form, setForm] = useState(() => (server ? mcpServerToForm(server) : EMPTY_MCP_FORM));
  const change = (fields: Partial<McpServerForm>) => setForm((current) => ({ ...current, ...fields }));
  const fields = { form, change, isNew: !server };
  const element = useRef<HTMLFormElement>(null);
  useEffect(() => {
    element.current?.scrollIntoView({ block: "nearest" });
  }, []);
  function submit(event: SubmitEvent) {
    event.preventDefault();
    if (!isBusy) onSave(form, server);
  }
  return (
    <form ref={element} className="flex scroll-my-4 flex-col gap-4 rounded-lg border px-4 py-3.5" onSubmit={submit}>
      <h4 className="font-medium">
        {server ? translate("mcp.editorEdit", { name: server.name }) : translate("mcp.editorNew")}
      </h4>
      {!server && (
        <div>
          <SegmentedControl
            label={translate("mcp.field.type")}
            options={[
              { value: "stdio", label: translate("mcp.transport.stdio") },
              { value: "remote", label: translate("mcp.transport.remote") },
            ]}
            value={form.transport}
            onChange={(transport) => change({ transport })}
          />
        </div>
      )}
      <div className="grid gap-4 sm:grid-cols-2">
        <Field label={translate("mcp.field.name")}>
          {(id) => (
            <TextField
              id={id}
              autoFocus={!server}
              disabled={server !== undefined}
              maxLength={NAME_MAX}
              placeholder="github"
              value={form.name}
              {...normalizingProps(
                (text) => text.toLowerCase(),
                (name) => change({ name }),
              )}
              {...CODE_PROPS}
            />
          )}
        </Field>
        {form.transport === "remote" ? <UrlFields {...fields} /> : <CommandFields {...fields} />}
      </div>
      <div className="flex justify-end gap-2">
        <Button size="large" onClick={onCancel}>
          {translate("mcp.cancel")}
        </Button>
        <Button size="large" variant="accent" type="submit" busy={isSaving} disabled={isBusy && !isSaving}>
          {translate("mcp.save")}
        </Button>
      </div>
    </form>
  );
}

interface FieldsProps {
  readonly form: McpServerForm;
  readonly change: (fields: Partial<McpServerForm>) => void;
  readonly isNew: boolean;
}

function UrlFields({ form, change, isNew }: FieldsProps) {
  return (
    <>
      <Field label={translate("mcp.field.url")}>
        {(id) => (
          <TextField
            id={id}
            autoFocus={!isNew}
            inputMode="url"
            placeholder="https://mcp.example.com/mcp"
            value={form.url}
            onChange={({ target }) => change({ url: target.value })}
            {...CODE_PROPS}
          />
        )}
      </Field>
      <div className="contents sm:*:col-span-2">
        <Field label={translate("mcp.field.type")}>
          {(id) => (
            <SelectField
              id={id}
              value={form.type}
              onChange={({ target }) => change({ type: target.value === "sse" ? "sse" : "http" })}
            >
              <option value="http">{translate("mcp.type.http")}</option>
              <option value="sse">{translate("mcp.type.sse")}</option>
            </SelectField>
          )}
        </Field>
        <Field label={translate("mcp.field.headers")} help={translate("mcp.headersHint")}>
          {(id) => (
            <TextArea
              id={id}
              rows={4}
              className="font-mono"
              placeholder="Authorization: Bearer …"
              value={form.headers}
              onChange={({ target }) => change({ headers: target.value })}
              {...CODE_PROPS}
            />
          )}
        </Field>
      </div>
    </>
  );
}

function CommandFields({ form, change, isNew }: FieldsProps) {
  return (
    <>
      <Field label={translate("mcp.field.command")}>
        {(id) => (
          <TextField
            id={id}
            autoFocus={!isNew}
            placeholder="npx"
            value={form.command}
            onChange={({ target }) => change({ command: target.value })}
            {...CODE_PROPS}
          />
        )}
      </Field>
      <Field label={translate("mcp.field.args")}>
        {(id) => (
          <TextArea
            id={id}
            rows={5}
            className="font-mono"
            placeholder={"-y\ngithub-mcp"}
            value={form.args}
            onChange={({ target }) => change({ args: target.value })}
            {...CODE_PROPS}
          />
        )}
      </Field>
      <Field label={translate("mcp.field.env")} help={!isNew && translate("mcp.envHint")}>
        {(id) => (
          <TextArea
            id={id}
            rows={5}
            className="font-mono"
            placeholder="GITHUB_TOKEN=…"
            value={form.env}
            onChange={({ target }) => change({ env: target.value })}
            {...CODE_PROPS}
          />
        )}
      </Field>
    </>
  );
}
