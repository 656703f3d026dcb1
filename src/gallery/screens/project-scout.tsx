import { HttpError, jsonResponse } from "@/orvane/backend/router/responses";
import { registerGet, registerPost } from "@/orvane/backend/router/router";
import { useAppStore } from "@/store";
import { fakeBot, fakeGroup } from "@/store/fake-records";
import { openTeamLibrary, TeamLibraryHost } from "@/team-library";
import type { ProjectScout, TeamMember } from "@/team-library/scout/use-project-scout";
import { Button } from "@/ui";
import type { ScriptedState } from "../server/scripted-state";

/** The third view of the recipes dialog. The app itself has no control that opens this view. */
export function Screen() {
  const groups = useAppStore((state) => state.groups);
  return (
    <main className="m-auto flex flex-col items-center gap-4 p-6">
      <Button onClick={() => openTeamLibrary({ view: "scout" })}>Open the project scout</Button>
      {groups.map(({ id, name, memberIds }) => (
        <p key={id}>
          {name}: {memberIds.length} bots
        </p>
      ))}
      <TeamLibraryHost onImported={() => undefined} />
    </main>
  );
}

const TEAM: readonly (TeamMember & { readonly reason: string })[] = [
  { key: "lead", name: "Nora", title: "Project lead", reason: "Every project needs somebody who plans its next step." },
  { key: "web", name: "Theo", title: "Front-end developer", reason: "The folder src/pages holds 24 pages." },
  { key: "docs", name: "Ines", title: "Technical writer", reason: "The README has not changed for two years." },
];

const DIRECTORY = [
  { slug: "lint", name: "Lint doctor", category: "Development", matched: ["typescript", "biome"] },
  { slug: "press", name: "Press desk", matched: ["website"] },
].map((bot) => ({ ...bot, detailUrl: `${location.origin}/gallery?bot=${bot.slug}`, prompt: `You are ${bot.name}.` }));

/** Registers routes that the in-page backend does not have. They return the same team for each folder. */
export function setUpServer(state: ScriptedState): void {
  openTeamLibrary({ view: "scout" });
  registerGet("/api/team-library/catalog", () =>
    jsonResponse({ repositoryUrl: `${location.origin}/gallery`, teams: [] }),
  );
  registerGet("/api/teams/scout", ({ url }) => {
    const folder = url.searchParams.get("cwd") ?? "";
    if (!folder.startsWith("/")) throw new HttpError("Enter the full path of a folder.");
    return jsonResponse(findTeam(folder));
  });
  registerGet("/api/teams/scout/directory", () => jsonResponse({ directory: DIRECTORY }));
  registerPost("/api/teams/import", async ({ url, body }) => {
    const { team } = (await body()) as unknown as ProjectScout["suggestion"]["manifest"];
    const bots = team.members.map(({ name, title }) => fakeBot(crypto.randomUUID(), { name, title }));
    state.bots = [...state.bots, ...bots];
    const group = fakeGroup(crypto.randomUUID(), {
      name: url.searchParams.get("room") ?? "",
      memberIds: bots.map(({ id }) => id),
    });
    return jsonResponse({ bots, group });
  });
}

function findTeam(folder: string): ProjectScout {
  const name = folder.split("/").findLast((part) => part !== "") ?? "Computer";
  return {
    profile: { name, summary: `The web site in ${folder}.`, stacks: ["TypeScript", "React", "Vite"] },
    suggestion: {
      roomName: `${name} team`,
      manifest: { team: { members: TEAM.map(({ reason, ...member }) => member) } },
      reasons: Object.fromEntries(TEAM.map(({ key, reason }) => [key, reason])),
    },
  };
}
