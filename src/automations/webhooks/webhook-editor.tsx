import { useState } from "react";
import { z } from "zod";
import { useKeptEdit, useKeptInput } from "@/lib/drafts/kept-input";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { useAction } from "@/lib/local-api/use-action";
import type { Bot } from "@/lib/records/bot";
import type { RunPlace } from "@/lib/records/routine";
import type { Webhook } from "@/lib/records/webhook";
import { useAppStore, useDispatch } from "@/store";
import { Button, Dialog, Disclosure, ErrorLine, Field, TextArea, TextField } from "@/ui";
import { classNames } from "@/ui/class-names";
import { changedFields } from "../changed-fields";
import { BotPicker } from "../editor/bot-picker";
import { isWebhookCredential, type WebhookCredential } from "./webhook-credentials";

const NAME_LENGTH_MAX = 60;

export interface WebhookEditorProps {
  /** Missing for a new webhook. */
  readonly webhook?: Webhook | undefined;
  readonly bots: readonly Bot[];
  readonly onClose: () => void;
  /** Called after saving if the webhook got a new private URL. */
  readonly onCredential: (credential: WebhookCredential, webhookId: string) => void;
}

export function WebhookEditor({ webhook, bots, onClose, onCredential }: WebhookEditorProps) {
  const dispatch = useDispatch();
  const saving = useAction({ title: webhook?.name ?? "New webhook" });
  const [botId, setBotId] = useState(webhook?.botId ?? bots[0]?.id);
  const inputId = webhook?.id ?? "a new webhook";
  const typedName = useKeptInput(`name of ${inputId}`, webhook?.name ?? "", z.string());
  const instructions = useKeptEdit(`instructions of ${inputId}`, webhook?.prompt ?? "");
  const [name, prompt] = [typedName.value, instructions.value];
  const [runOn, setRunOn] = useState<RunPlace>(webhook?.runOn ?? "nibb");
  const [eventTypes, setEventTypes] = useState(webhook?.eventTypes?.join(", ") ?? "");
  const hasCloud = useHasHostedComputers() || webhook?.runOn === "cloud";
  const defaultName = defaultWebhookName(
    prompt,
    bots.find(({ id }) => id === botId),
  );
  const title = webhook ? "Edit webhook" : "New webhook";

  async function save(attemptId: string) {
    await instructions.save((promptBefore) => saveWebhook(attemptId, promptBefore));
    // The user may have closed the dialog and begun another webhook meanwhile.
    typedName.change((typed) => (typed === name ? undefined : typed));
  }
  function clearTypedText() {
    typedName.discard();
    instructions.discard();
  }

  async function saveWebhook(attemptId: string, promptBefore: string | undefined) {
    const fields = {
      name: name.trim() || defaultName,
      prompt: prompt.trim(),
      botId,
      runOn,
      enabled: webhook?.enabled ?? true,
      verificationPending: webhook?.verificationPending ?? false,
      eventTypes: eventTypes
        .split(",")
        .map((type) => type.trim())
        .filter(Boolean),
    };
    const path = webhook ? `/api/webhooks/${encodeURIComponent(webhook.id)}` : "/api/webhooks";
    const method = webhook ? "PATCH" : "POST";
    const json = webhook ? { ...changedFields(webhook, fields), promptBefore } : fields;
    const response = await fetchLocalApi<{ webhook: Webhook; credential?: unknown }>(path, {
      ...{ method, json, attemptId },
    });
    dispatch({ type: "webhookPatched", webhook: response.webhook });
    if (isWebhookCredential(response.credential)) onCredential(response.credential, response.webhook.id);
  }

  return (
    <Dialog
      wide
      title={title}
      description="Each request starts a new task in the NIBB chat."
      closeLabel="Close webhook editor"
      onClose={onClose}
      footer={
        <>
          <Button
            size="large"
            onClick={() => {
              clearTypedText();
              onClose();
            }}
          >
            Cancel
          </Button>
          <Button
            variant="accent"
            size="large"
            busy={saving.isRunning}
            disabled={!botId}
            onClick={() => void saving.run(save, onClose)}
          >
            {webhook ? "Save changes" : "Create webhook"}
          </Button>
        </>
      }
    >
      <fieldset>
        <legend className="mb-2 font-medium">Who receives the tasks?</legend>
        <BotPicker bots={bots} selected={botId ? [botId] : []} onChange={([chosen]) => setBotId(chosen)} />
      </fieldset>
      <p className="mt-4 text-ink-secondary">
        Send the task in the request: <code className="fact">{'{"task":"Check the failed build"}'}</code>. The NIBB
        keeps its model, tools, permissions, and computer setup.
      </p>
      <div className="mt-4">
        <Disclosure label="Advanced options" startsOpen={webhook !== undefined}>
          <Field label="Name · optional">
            {(id) => (
              <TextField
                id={id}
                placeholder={defaultName}
                readOnly={saving.isRunning} // the dialog closes afterwards, so text that is typed meanwhile would be lost
                value={name}
                onChange={({ target }) => typedName.change(target.value)}
              />
            )}
          </Field>
          <Field
            label="Default instructions · optional"
            help="Use this only when every event needs the same handling rule. Otherwise the request’s task is used."
          >
            {(id) => (
              <TextArea
                id={id}
                rows={3}
                placeholder="For every event, summarize what happened and suggest the next step…"
                readOnly={saving.isRunning}
                value={prompt}
                onChange={({ target }) => instructions.change(target.value)}
              />
            )}
          </Field>
          <fieldset>
            <legend className="mb-1.5 font-medium">Run on</legend>
            <div className="flex gap-4">
              <PlaceChoice label="This computer" isChosen={runOn === "nibb"} onChoose={() => setRunOn("nibb")} />
              <PlaceChoice
                label="Cloud VM"
                isChosen={runOn === "cloud"}
                isUnavailable={!hasCloud}
                onChoose={() => setRunOn("cloud")}
              />
            </div>
          </fieldset>
          <Field
            label="Only accept event types · optional"
            help="Comma-separated values from the sender’s event-type header."
          >
            {(id) => (
              <TextField
                id={id}
                placeholder="push, workflow_run"
                readOnly={saving.isRunning}
                value={eventTypes}
                onChange={({ target }) => setEventTypes(target.value)}
              />
            )}
          </Field>
        </Disclosure>
      </div>
      <ErrorLine text={saving.error} />
    </Dialog>
  );
}

/** Whether tasks can run on the hosted computer service. */
function useHasHostedComputers(): boolean {
  return useAppStore(
    ({ config, instances }) =>
      config?.box.configured === true &&
      instances.some(({ driverKind, snapshot }) => driverKind === "boxAgent" && snapshot.state === "available"),
  );
}

interface PlaceChoiceProps {
  readonly label: string;
  readonly isChosen: boolean;
  readonly isUnavailable?: boolean;
  readonly onChoose: () => void;
}

function PlaceChoice({ label, isChosen, isUnavailable = false, onChoose }: PlaceChoiceProps) {
  return (
    <label className={classNames("flex items-center gap-2", isUnavailable && "opacity-45")}>
      <input
        type="radio"
        name="webhook-place"
        className="accent-accent"
        checked={isChosen}
        disabled={isUnavailable}
        onChange={onChoose}
      />
      {label}
    </label>
  );
}

/** The first sentence of the instructions, or else the bot's name. */
export function defaultWebhookName(prompt: string, bot: Bot | undefined): string {
  const [sentence = ""] = prompt.trim().split(/[.!?\n]/, 1);
  return sentence.trim().slice(0, NAME_LENGTH_MAX) || `${bot?.name ?? "NIBB"} webhook`;
}
