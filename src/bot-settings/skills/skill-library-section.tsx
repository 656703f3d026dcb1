import { revealHiddenText } from "@shared/values/reveal-hidden-text";
import { Trash2 } from "lucide-react";
import { useState } from "react";
import type { Bot } from "@/lib/records/bot";
import type { LibrarySkillDetail } from "@/lib/records/skill";
import { shortMonthDay } from "@/lib/time/recency";
import { Button, ErrorLine, IconButton, LoadedView, ModalShell, SettingsCard } from "@/ui";
import { Hint, RowList, SourceText } from "../section-parts";
import { SkillSummary } from "./skill-summary";
import { type SkillLibrary, useSkillLibrary } from "./use-skill-library";

/** The user's versioned skills, which can be installed on this bot. */
export function SkillLibrarySection({ bot }: { readonly bot: Bot }) {
  const library = useSkillLibrary(bot);
  const { viewed, isBusy, notice, error } = library;
  const [removing, setRemoving] = useState<string>();
  return (
    <SettingsCard
      title="Your skill library"
      subtitle={
        'Skills you and your bots saved. Every change is a new version, so an older one can come back. Ask a bot to "save this as a skill" and it lands here.'
      }
    >
      <LoadedView of={library.list} loading="Loading…">
        {({ skills, unavailable }) =>
          unavailable || skills.length === 0 ? (
            <Hint>
              {unavailable ? "The skill library isn't available on this server yet." : "No saved skills yet."}
            </Hint>
          ) : (
            <RowList>
              {skills.map(({ name, version, description, saved_by, updated_at }) => (
                <li key={name}>
                  <div className="-mr-1.5 flex items-start gap-1">
                    <SkillSummary
                      name={name}
                      version={version}
                      description={description}
                      note={`Saved by ${savedText(saved_by, updated_at)}`}
                      onClick={() => library.view(name)}
                    />
                    <Button
                      busy={library.isInstalling(name)}
                      disabled={isBusy && !library.isInstalling(name)}
                      onClick={() => library.install(name)}
                    >
                      {library.isInstalling(name) ? "Installing…" : "Install"}
                    </Button>
                    <IconButton
                      icon={<Trash2 />}
                      label={`Remove ${name} from your library`}
                      hint="Remove from library"
                      disabled={isBusy}
                      onClick={() => setRemoving(name)}
                    />
                  </div>
                  {viewed?.name === name && <SkillVersions skill={viewed} library={library} />}
                </li>
              ))}
            </RowList>
          )
        }
      </LoadedView>
      {/* Sticky, because the list can be longer than the panel. */}
      <div className="sticky -bottom-3 bg-panel *:m-0 *:py-3">
        <p role="status" className="text-sm text-success empty:hidden">
          {notice}
        </p>
        <ErrorLine text={error} />
      </div>
      {removing && (
        <ModalShell
          open
          title={`Remove ${removing} from your library?`}
          body="Every version goes. Bots that already installed it keep their copy."
          confirmLabel="Remove"
          onCancel={() => setRemoving(undefined)}
          onConfirm={() => {
            setRemoving(undefined);
            library.remove(removing);
          }}
        />
      )}
    </SettingsCard>
  );
}

function SkillVersions({ skill, library }: { readonly skill: LibrarySkillDetail; readonly library: SkillLibrary }) {
  const { name, body, versions } = skill;
  const latest = Math.max(...versions.map(({ version }) => version));
  return (
    <div className="mt-2 grid grid-cols-1 gap-1">
      <div className="flex items-center justify-between">
        <Hint>Viewing v{skill.version}</Hint>
        <Button variant="plain" onClick={library.closeView}>
          Close
        </Button>
      </div>
      <SourceText label={`${name} v${skill.version}`} className="max-h-64">
        {revealHiddenText(body)}
      </SourceText>
      <h4 className="mt-2 font-medium text-ink-secondary text-sm">Versions</h4>
      <ul className="grid grid-cols-1 gap-1">
        {versions.map(({ version, saved_by, created_at, note }) => (
          <li key={version} className="flex items-center gap-2">
            <Button
              variant={version === skill.version ? "raised" : "plain"}
              aria-current={version === skill.version}
              className="font-mono text-sm"
              onClick={() => library.view(name, version)}
            >
              v{version}
            </Button>
            <Hint className="min-w-0 flex-1">
              {savedText(saved_by, created_at)}
              {note && ` · ${note}`}
            </Hint>
            {version !== latest && (
              <Button disabled={library.isBusy} onClick={() => library.restore(name, version)}>
                Restore
              </Button>
            )}
          </li>
        ))}
      </ul>
    </div>
  );
}

function savedText(savedBy: string, time: string): string {
  return `${savedBy === "agent" ? "a bot" : "you"} · ${shortMonthDay(time)}`;
}
