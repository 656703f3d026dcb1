import { KeyRound, Plug, Wrench } from "lucide-react";
import { type ReactNode, useId, useState } from "react";
import { translate } from "@/lib/language/translate";
import { useAppStore } from "@/store";
import { Badge, Banner, Button, Dialog, Field, Plate, SelectField, StatusTag, TextField } from "@/ui";
import type { Tone } from "@/ui/tone";
import { type ItemCapabilities, itemTitle, type MarketplaceItem, PROJECT_TYPE } from "./marketplace-item";

/** The value that represents a new bot in the list of bot ids. */
const NEW_BOT_CHOICE = "__new__";

export type InstallTarget =
  { readonly kind: "bot"; readonly botId: string } | { readonly kind: "new"; readonly name: string };

export interface AddToBotDialogProps {
  readonly item: MarketplaceItem;
  readonly preferredBotId: string;
  readonly isAdding: boolean;
  readonly error: string;
  readonly onConfirm: (target: InstallTarget) => void;
  readonly onClose: () => void;
}

/** Asks which bot an item goes to, and shows what the item requires. */
export function AddToBotDialog(props: AddToBotDialogProps) {
  const { item, preferredBotId, isAdding, error, onConfirm, onClose } = props;
  const bots = useAppStore((state) => state.bots.filter(({ hidden }) => !hidden));
  const displayName = itemTitle(item).replaceAll("-", " ");
  const [choice, setChoice] = useState(() =>
    bots.some(({ id }) => id === preferredBotId) ? preferredBotId : NEW_BOT_CHOICE,
  );
  const [newName, setNewName] = useState(displayName);
  const formId = useId();
  const isNewBot = choice === NEW_BOT_CHOICE;
  const canConfirm = !isAdding && (!isNewBot || newName.trim() !== "");
  const title = translate("marketplace.addNamedToBot", { name: displayName });
  const confirmTarget = () =>
    onConfirm(isNewBot ? { kind: "new", name: newName.trim() } : { kind: "bot", botId: choice });

  return (
    <Dialog
      title={title}
      isCloseDisabled={isAdding}
      onClose={() => !isAdding && onClose()}
      footer={
        <>
          <Button size="large" disabled={isAdding} onClick={onClose}>
            {translate("common.cancel")}
          </Button>
          <Button
            size="large"
            variant="accent"
            type="submit"
            form={formId}
            busy={isAdding}
            disabled={!canConfirm && !isAdding}
          >
            {translate(
              isAdding ? (isNewBot ? "marketplace.creatingBot" : "marketplace.adding") : "marketplace.addToBot",
            )}
          </Button>
        </>
      }
    >
      <form
        id={formId}
        className="flex flex-col gap-4"
        onSubmit={(event) => {
          event.preventDefault();
          if (canConfirm) confirmTarget();
        }}
      >
        {error && <Banner>{error}</Banner>}
        <Field label={translate("marketplace.bot")}>
          {(id) => (
            <SelectField
              id={id}
              className="w-full"
              disabled={isAdding}
              value={choice}
              onChange={({ target }) => setChoice(target.value)}
            >
              <option value={NEW_BOT_CHOICE}>{translate("marketplace.newBot")}</option>
              {bots.map((bot) => (
                <option key={bot.id} value={bot.id}>
                  {bot.name}
                </option>
              ))}
            </SelectField>
          )}
        </Field>
        {isNewBot && (
          <Field
            label={translate("marketplace.name")}
            help={item.type === PROJECT_TYPE && translate("marketplace.templateHint")}
          >
            {(id) => (
              <TextField
                id={id}
                placeholder={displayName}
                disabled={isAdding}
                autoCapitalize="off"
                autoCorrect="off"
                value={newName}
                onChange={({ target }) => setNewName(target.value)}
              />
            )}
          </Field>
        )}
        {item.dependencies && item.dependencies.length > 0 && (
          <p className="text-ink-secondary">
            {translate("marketplace.alsoInstallsNamed", { names: item.dependencies.join(", ") })}
          </p>
        )}
        <Requirements capabilities={item.capabilities} />
      </form>
    </Dialog>
  );
}

interface Requirement {
  readonly name: string;
  readonly kind: "secret" | "connector" | "tool";
}

const PLATES: Readonly<Record<Requirement["kind"], { readonly tone?: Tone; readonly icon: ReactNode }>> = {
  secret: { tone: "warning", icon: <KeyRound className="size-3.5" /> },
  connector: { tone: "accent", icon: <Plug className="size-3.5" /> },
  tool: { icon: <Wrench className="size-3.5" /> },
};

function Requirements({ capabilities }: { readonly capabilities: ItemCapabilities | undefined }) {
  const { secrets = [], connectors = [], tools = [] } = capabilities ?? {};
  const requirementOfKind = (kind: Requirement["kind"]) => (name: string) => ({ name, kind });
  const rows: readonly Requirement[] = [
    ...secrets.map(requirementOfKind("secret")),
    ...connectors.map(requirementOfKind("connector")),
    ...tools.map(requirementOfKind("tool")),
  ];
  if (rows.length === 0) {
    return <p className="text-ink-secondary">{translate("marketplace.noRequirements")}</p>;
  }
  return (
    <section aria-labelledby="requirements-title" className="rounded-lg border">
      <h3 id="requirements-title" className="flex items-center gap-2 px-3 py-2 font-medium">
        {translate("marketplace.requires")}
        <Badge>{rows.length}</Badge>
      </h3>
      <ul>
        {rows.map(({ name, kind }) => (
          <li key={`${kind} ${name}`} className="flex items-center gap-2.5 border-t px-3 py-2">
            <Plate tone={PLATES[kind].tone}>{PLATES[kind].icon}</Plate>
            <span className={kind === "secret" ? "fact min-w-0 flex-1 truncate" : "min-w-0 flex-1 truncate"}>
              {name}
            </span>
            <StatusTag>{translate(`marketplace.${kind}`)}</StatusTag>
          </li>
        ))}
      </ul>
    </section>
  );
}
