import { PanelRightClose } from "lucide-react";
import { type ReactNode, Suspense, useState } from "react";
import { BOT_FIELD_LIMITS } from "@/lib/bots/field-limits";
import { useWindowChrome } from "@/lib/capabilities/use-capabilities";
import { useObservable } from "@/lib/observable/observable";
import type { Bot } from "@/lib/records/bot";
import { useDispatch } from "@/store";
import { ErrorLine, Field, IconButton, SettingsCard, Switch, TextArea, TextField } from "@/ui";
import { VoiceEngineSettings } from "@/voice";
import { PanelFrame } from "../panel/panel-frame";
import { RefusedNote } from "../section-parts";
import { profileQueueOf } from "./profile-queue";
import { RemoteAvatar } from "./remote-avatar";
import { type RemoteText, useRemoteText } from "./use-remote-text";

/**
 * The settings that a remote client may change for a bot on another host. Use the bot's id as the React key, because
 * the panel's state belongs to one bot.
 */
export function RemoteAgentSettingsPanel({ bot }: { readonly bot: Bot }) {
  const dispatch = useDispatch();
  const chrome = useWindowChrome();
  const [queue] = useState(() => profileQueueOf(bot.id, (saved) => dispatch({ type: "botPatched", bot: saved })));
  const { isSaving, error } = useObservable(queue);
  const name = useRemoteText(bot, "name", queue);
  const title = useRemoteText(bot, "title", queue);
  const description = useRemoteText(bot, "description", queue);
  return (
    <PanelFrame
      title="Remote agent settings"
      closeLabel="Close remote agent settings"
      leading={
        <IconButton
          icon={<PanelRightClose />}
          label="Collapse remote agent settings"
          style={chrome.noDragStyle}
          onClick={() => dispatch({ type: "toggleSettings", open: false })}
        />
      }
    >
      <div className="grid min-h-0 flex-1 grid-cols-1 content-start gap-3 overflow-y-auto p-3 pb-[max(env(safe-area-inset-bottom),0.75rem)]">
        <SettingsCard>
          <div className="grid grid-cols-1 gap-4">
            <RemoteAvatar bot={bot} queue={queue} />
            <RemoteField label="Name" field={name}>
              {(input) => <TextField {...input} maxLength={BOT_FIELD_LIMITS.name} />}
            </RemoteField>
            <RemoteField label="Title" field={title}>
              {(input) => <TextField {...input} maxLength={BOT_FIELD_LIMITS.title} />}
            </RemoteField>
            <RemoteField label="Description" field={description}>
              {(input) => <TextArea {...input} resizable rows={4} maxLength={BOT_FIELD_LIMITS.description} />}
            </RemoteField>
          </div>
        </SettingsCard>
        <Suspense>
          <VoiceEngineSettings bot={bot} onPatch={queue.queueProfilePatch} workspaceConfigurationLocked />
        </Suspense>
        <SettingsCard
          title="Notifications"
          subtitle="Enable completion and attention notifications for this agent on the host and paired clients."
          action={
            <Switch
              aria-label="Agent notifications"
              checked={bot.notifications}
              busy={isSaving}
              onClick={() => void queue.queueProfilePatch({ notifications: !bot.notifications })}
            />
          }
        />
        <ErrorLine text={error} />
      </div>
    </PanelFrame>
  );
}

interface InputProps {
  readonly id: string;
  readonly value: string;
  readonly "aria-invalid": boolean;
  readonly onChange: (event: { readonly target: { readonly value: string } }) => void;
  readonly onBlur: () => void;
}

interface RemoteFieldProps {
  readonly label: string;
  readonly field: RemoteText;
  readonly children: (input: InputProps) => ReactNode;
}

function RemoteField({ label, field, children }: RemoteFieldProps) {
  const { text, isUnsaved, change, save } = field;
  return (
    <Field label={label} help={isUnsaved && <RefusedNote field={{ ...field, change: save }} />}>
      {(id) =>
        children({
          id,
          value: text,
          "aria-invalid": isUnsaved,
          onChange: ({ target }) => change(target.value),
          onBlur: save,
        })
      }
    </Field>
  );
}
