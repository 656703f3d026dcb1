import { ChevronRight } from "lucide-react";
import { useState } from "react";
import { translate } from "@/lib/language/translate";
import { ApiError, fetchLocalApi } from "@/lib/local-api/local-api";
import { useAction } from "@/lib/local-api/use-action";
import type { Bot } from "@/lib/records/bot";
import type { Configuration } from "@/lib/records/config";
import { isAdminSession, useAuthSession } from "@/lib/session/use-auth-session";
import { useAppStore, useStore } from "@/store";
import { Button, ErrorLine, SelectField, TextField, useQuestion } from "@/ui";

type Profile = Configuration["browserProfiles"][number];

/** The `browserProfile` of a bot whose logins are not saved. */
export const GUEST_PROFILE = "guest";

const MAX_PROFILES = 20;
const MAX_NAME_LENGTH = 40;
const NO_PROFILES: readonly Profile[] = [];

interface BrowserProfilesMenuProps {
  /** If missing, the menu only manages the profiles. */
  readonly bot?: Bot;
  /** Called after the bot's browser was replaced by that of another profile. */
  readonly onProfileChanged?: () => void;
  readonly disabled?: boolean;
}

/** Chooses the browser profile of a bot, and manages the workspace's saved ones. */
export function BrowserProfilesMenu({ bot: givenBot, onProfileChanged, disabled = false }: BrowserProfilesMenuProps) {
  const store = useStore();
  const bots = useAppStore((state) => state.bots);
  const profiles = useAppStore(({ config }) => config?.browserProfiles ?? NO_PROFILES);
  const bot = bots.find(({ id }) => id === givenBot?.id) ?? givenBot;
  const session = useAuthSession();
  const [isRefused, setRefused] = useState(false);
  const { isRunning, error, ...action } = useAction({
    title: translate("settings.profiles.title"),
    fallbackError: translate("settings.profiles.saveError"),
  });
  const [newName, setNewName] = useState("");
  const [renamed, setRenamed] = useState<Profile>();
  const [message, setMessage] = useState("");
  const [ask, question] = useQuestion();
  const isAdmin = !isRefused && (session?.kind === "loopback" || isAdminSession(session));
  const isLocked = isRunning || disabled || !isAdmin;
  const isFull = profiles.length >= MAX_PROFILES;

  async function loadConfig(request?: object): Promise<void> {
    const config = await fetchLocalApi<Configuration>("/api/config", request);
    store.dispatch({ type: "configStatus", config });
  }

  function runChange(request: () => Promise<void>, onDone?: () => void): Promise<void> {
    setMessage("");
    return action.run(async () => {
      try {
        await request();
      } catch (failure) {
        const status = failure instanceof ApiError ? failure.status : undefined;
        if (status === 401 || status === 403) setRefused(true);
        // Someone else has changed the list. Show the new list, so that the user can try again.
        if (status === 409) {
          await loadConfig().catch(() => {
            throw new Error(translate("settings.profiles.refreshError"));
          });
        }
        throw failure;
      }
    }, onDone);
  }
  const saveList = (wanted: readonly Profile[], onDone: () => void) =>
    runChange(() => {
      const profileEntries = (list: readonly Profile[]) => list.map(({ id, name }) => ({ id, name }));
      const json = { browserProfiles: profileEntries(wanted), expectedBrowserProfiles: profileEntries(profiles) };
      return loadConfig({ method: "PATCH", json });
    }, onDone);

  async function createProfile() {
    const name = newName.trim();
    if (isLocked || !name || isFull) return;
    const id = `profile-${crypto.randomUUID().replaceAll("-", "")}`;
    await saveList([...profiles, { id, name }], () => setNewName(""));
  }

  async function saveName() {
    const name = renamed?.name.trim();
    if (isLocked || !renamed || !name) return;
    if (!profiles.some(({ id }) => id === renamed.id)) return setMessage(translate("settings.profiles.removed"));
    const wanted = profiles.map((profile) => (profile.id === renamed.id ? { ...profile, name } : profile));
    await saveList(wanted, () => setRenamed(undefined));
  }

  async function deleteProfile({ id, name }: Profile) {
    const users = bots.filter(({ browserProfile }) => browserProfile === id);
    const busyText = busyUsersText(users);
    if (isLocked) return;
    if (busyText) return setMessage(busyText);
    const switching =
      users.length > 0 ? ` ${translate("settings.profiles.deleteUsers", { names: namesOf(users) })}` : "";
    const isConfirmed = await ask({
      title: translate("settings.profiles.deleteTitle"),
      body: translate("settings.profiles.confirm", { name, bots: switching }),
      confirmLabel: translate("common.delete"),
      tone: "danger",
    });
    if (!isConfirmed) return;
    const others = profiles.filter((profile) => profile.id !== id);
    await saveList(others, () => {
      if (renamed?.id === id) setRenamed(undefined);
      if (bot?.browserProfile === id) onProfileChanged?.();
    });
  }

  async function chooseProfile(chosen: string) {
    if (isLocked || !bot || bot.busy || chosen === (bot.browserProfile ?? "")) return;
    await runChange(async () => {
      await store.flushBotPatches(bot.id);
      const json = { browserProfile: chosen || null };
      const saved = await fetchLocalApi<{ bot: Bot }>(`/api/bots/${encodeURIComponent(bot.id)}`, {
        method: "PATCH",
        json,
      });
      store.dispatch({ type: "botPatched", bot: saved.bot });
    }, onProfileChanged);
  }

  if (session && !isAdmin) return <p className="text-ink-secondary">{translate("settings.profiles.ownerOnly")}</p>;
  return (
    <div aria-busy={isRunning} className="flex flex-col gap-4">
      {bot && <ProfileChoice bot={bot} profiles={profiles} disabled={isLocked || bot.busy} onChoose={chooseProfile} />}
      <details open={!bot} className="group">
        <summary className="flex w-fit list-none items-center gap-1 font-medium">
          {translate("settings.profiles.manage")}
          <ChevronRight className="size-3 transition-transform group-open:rotate-90" />
        </summary>
        <form
          className="mt-3 flex gap-2"
          onSubmit={(event) => {
            event.preventDefault();
            void createProfile();
          }}
        >
          <TextField
            required
            label={translate("settings.profiles.newName")}
            placeholder={translate("settings.profiles.newName")}
            className="min-w-0 flex-1"
            maxLength={MAX_NAME_LENGTH}
            disabled={isLocked || isFull}
            value={newName}
            onChange={({ target }) => setNewName(target.value)}
          />
          <Button type="submit" size="large" disabled={isLocked || isFull || !newName.trim()}>
            {translate("settings.profiles.create")}
          </Button>
        </form>
        {isFull && <p className="mt-2 text-ink-secondary text-sm">{translate("settings.profiles.limit")}</p>}
        {profiles.length === 0 && (
          <p className="mt-2 text-ink-secondary text-sm">{translate("settings.profiles.sharedEmpty")}</p>
        )}
        <ul className="mt-2">
          {profiles.map((profile) => {
            const users = bots.filter(({ browserProfile }) => browserProfile === profile.id);
            const busyText = busyUsersText(users);
            return (
              <li key={profile.id} className="border-t py-2 first:border-t-0">
                <div className="flex min-h-button items-center gap-2">
                  {renamed?.id === profile.id ? (
                    <ProfileNameForm
                      name={renamed.name}
                      isLocked={isLocked}
                      isRunning={isRunning}
                      onChange={(name) => setRenamed({ ...renamed, name })}
                      onSave={() => void saveName()}
                      onCancel={() => setRenamed(undefined)}
                    />
                  ) : (
                    <Button
                      variant="plain"
                      className="-ml-2.5 min-w-0 flex-initial text-ink"
                      title={translate("settings.profiles.rename")}
                      disabled={isLocked}
                      onClick={() => {
                        setRenamed(profile);
                        setMessage("");
                      }}
                    >
                      <span className="truncate">{profile.name}</span>
                    </Button>
                  )}
                  <Button
                    variant="plain"
                    className="ml-auto text-danger!"
                    aria-label={`${translate("common.delete")} ${profile.name}`}
                    title={busyText || translate("settings.profiles.deleteTitle")}
                    disabled={isLocked || busyText !== ""}
                    onClick={() => void deleteProfile(profile)}
                  >
                    {translate("common.delete")}
                  </Button>
                </div>
                <p className="text-ink-secondary text-sm">
                  {users.length > 0
                    ? translate("settings.profiles.usedBy", { names: namesOf(users) })
                    : translate("settings.profiles.notInUse")}
                </p>
              </li>
            );
          })}
        </ul>
      </details>
      <ErrorLine text={message || error} />
      {question}
    </div>
  );
}

interface ProfileChoiceProps {
  readonly bot: Bot;
  readonly profiles: readonly Profile[];
  readonly disabled: boolean;
  readonly onChoose: (profile: string) => void;
}

function ProfileChoice({ bot: { browserProfile, busy }, profiles, disabled, onChoose }: ProfileChoiceProps) {
  const value = browserProfile ?? "";
  const isRemoved = value !== "" && value !== GUEST_PROFILE && !profiles.some(({ id }) => id === value);
  const hint = value === GUEST_PROFILE ? "settings.profiles.temporaryHint" : "settings.profiles.sharedHint";
  return (
    <div>
      <p className="mb-1.5 font-medium">{translate("settings.profiles.browserSession")}</p>
      <SelectField
        label={translate("settings.profiles.browserSession")}
        className="w-full"
        value={value}
        disabled={disabled}
        onChange={({ target }) => onChoose(target.value)}
      >
        <option value="">{translate("settings.profiles.own")}</option>
        {profiles.map(({ id, name }) => (
          <option key={id} value={id}>
            {name}
          </option>
        ))}
        <option value={GUEST_PROFILE}>{translate("settings.profiles.temporary")}</option>
        {isRemoved && (
          <option disabled value={value}>
            {translate("settings.profiles.removed")}
          </option>
        )}
      </SelectField>
      <p className="mt-1.5 text-ink-secondary text-sm">{translate(busy ? "settings.profiles.stopToSwitch" : hint)}</p>
    </div>
  );
}

interface ProfileNameFormProps {
  readonly name: string;
  readonly isLocked: boolean;
  readonly isRunning: boolean;
  readonly onChange: (name: string) => void;
  readonly onSave: () => void;
  readonly onCancel: () => void;
}

/** The field that replaces a profile's name while the user changes it. */
function ProfileNameForm({ name, isLocked, isRunning, onChange, onSave, onCancel }: ProfileNameFormProps) {
  return (
    <form
      className="flex min-w-0 flex-1 items-center gap-1.5"
      onSubmit={(event) => {
        event.preventDefault();
        onSave();
      }}
    >
      <TextField
        autoFocus
        required
        label={translate("settings.profiles.nameAria")}
        className="min-w-0 flex-1"
        maxLength={MAX_NAME_LENGTH}
        value={name}
        onChange={({ target }) => onChange(target.value)}
      />
      <Button type="submit" disabled={isLocked || !name.trim()}>
        {translate("common.save")}
      </Button>
      <Button variant="plain" disabled={isRunning} onClick={onCancel}>
        {translate("common.cancel")}
      </Button>
    </form>
  );
}

/** Returns the reason why the profile cannot be deleted now; empty if it can. */
function busyUsersText(users: readonly Bot[]): string {
  const busy = users.filter((bot) => bot.busy);
  if (busy.length === 0) return "";
  const key = busy.length === 1 ? "settings.profiles.busyOne" : "settings.profiles.busyMany";
  return translate(key, { names: namesOf(busy) });
}

function namesOf(bots: readonly Bot[]): string {
  return bots.map(({ name }) => name).join(", ");
}
