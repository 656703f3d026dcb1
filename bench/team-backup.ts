/** Creates a backup of one bot with one long conversation. */
export function backupWith(messageCount: number, text: string): object {
  const messages = Array.from({ length: messageCount }, (_, index) => ({
    id: `m${index}`,
    role: index % 2 === 0 ? "user" : "bot",
    text,
    at: index,
    parentId: index === 0 ? null : `m${index - 1}`,
  }));
  const task = { key: "t", title: "Talk", createdAt: 0, activeLeafId: `m${messageCount - 1}`, messages };
  const profile = { title: "", description: "", color: "teal", chiefOfStaff: false, hidden: false, playbooks: [] };
  return {
    ...{ format: "opennibb.backup", version: 1, name: "Team", exportedAt: 0, groups: [], routines: [] },
    bots: [{ key: "b", name: "Ann", activeTask: "t", tasks: [task], ...profile }],
  };
}
