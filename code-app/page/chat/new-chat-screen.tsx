import type { Workspace } from "@shared/code/daemon-protocol";
import { useState } from "react";
import { navigate, pageState, requireDaemon, usePageState } from "../state/store";
import { Select } from "../ui/controls";
import { EmptyState, Header } from "../ui/layout";
import { Composer } from "./composer";

type Choice = Partial<Record<"provider" | "model" | "level" | "mode", string>>;

/**
 * The choices for the next chat of each project. They are stored outside the component, so that they are still there
 * when the user returns to the screen.
 */
const choices = new Map<string, Choice>();

/** The screen for the first message of a chat, with the choice of its engine. Sending the message creates the chat. */
export function NewChatScreen({ workspace }: { readonly workspace: Workspace }) {
  const { engines } = usePageState();
  const [choice, setChoice] = useState<Choice>(choices.get(workspace.id) ?? {});
  function change(next: Choice) {
    choices.set(workspace.id, next);
    setChoice(next);
  }
  const choose = (field: keyof Choice) => (id: string) => change({ ...choice, [field]: id });
  const engine = engines.find(({ provider }) => provider === choice.provider) ?? engines[0];
  const model = engine?.models.find(({ id }) => id === choice.model) ?? engine?.models[0];
  if (!engine || !model) return null;
  const { provider } = engine;
  const level = choice.level ?? model.defaultThinkingOptionId;
  const mode = choice.mode ?? engine.defaultModeId;

  async function start(initialPrompt: string, attemptId: string) {
    const options = { id: attemptId, provider, model: model?.id, thinkingOptionId: level, modeId: mode, initialPrompt };
    const { route } = pageState();
    const { id } = await requireDaemon().createAgent({ ...options, cwd: workspace.folder, workspaceId: workspace.id });
    choices.delete(workspace.id);
    if (pageState().route === route) navigate({ screen: "chat", agentId: id });
    return id;
  }
  return (
    <>
      <Header title="New chat" detail={workspace.folder} />
      <EmptyState
        title={`What shall we do in ${workspace.name}?`}
        text={`${engine.description} Send “help” to see them.`}
      />
      <Composer draftId={workspace.id} onSend={start}>
        <Select
          label="Engine"
          value={provider}
          options={engines.map((each) => ({ id: each.provider, label: each.label }))}
          onChange={(id) => change({ provider: id })}
        />
        {engine.models.length > 1 && (
          <Select label="Model" value={model.id} options={engine.models} onChange={choose("model")} />
        )}
        {level && <Select label="Thinking" value={level} options={model.thinkingOptions} onChange={choose("level")} />}
        <Select label="Mode" value={mode} options={engine.modes} onChange={choose("mode")} />
      </Composer>
    </>
  );
}
