import { reasonOf } from "@shared/errors/reason";
import { useEffect, useEffectEvent, useState } from "react";
import { translate } from "@/lib/language/translate";
import { fetchLocalApi, type LocalRequest } from "@/lib/local-api/local-api";
import { useNamedAction } from "@/lib/local-api/use-named-action";
import { buildMcpServerBody, type McpServerForm } from "./mcp-form";
import type { McpServer } from "./mcp-server";

/** The result of testing a server. */
export type McpProbe =
  | { readonly ok: true; readonly tools?: readonly { readonly name: string }[] }
  | { readonly ok: false; readonly error: string };

/** The operation in progress. The last three kinds include the server's name. */
export type McpOperation = "load" | "import" | "save" | `${"toggle" | "remove" | "test"} ${string}`;

interface ServerList {
  readonly servers?: readonly McpServer[];
}

/** The user's MCP servers while the component is mounted. One operation runs at a time; others are ignored. */
export function useMcpServers() {
  const { running, error, clearError, run } = useNamedAction<McpOperation>({ title: translate("mcp.title") });
  const [servers, setServers] = useState<readonly McpServer[]>();
  const [notice, setNotice] = useState("");
  const [probes, setProbes] = useState<ReadonlyMap<string, McpProbe>>(new Map());

  async function requestServers<List extends ServerList>(path: string, options?: LocalRequest): Promise<List> {
    const list = await fetchLocalApi<List>(`/api/mcp/servers${path}`, options);
    setServers(list.servers ?? []);
    return list;
  }
  function setProbe(name: string, probe?: McpProbe) {
    setProbes((current) => {
      const others = [...current].filter(([other]) => other !== name);
      return new Map(probe ? [...others, [name, probe]] : others);
    });
  }

  const load = () => run("load", () => requestServers(""));
  const loadAtStart = useEffectEvent(load);
  useEffect(() => void loadAtStart(), []);

  return {
    /** Undefined until loaded. */
    servers,
    /** The result of each server's last test, by the server's name. */
    probes,
    running,
    error,
    /** A text that describes the result of the last operation. */
    notice,
    load,
    clearMessages() {
      clearError();
      setNotice("");
    },

    /** Adds the servers of a configuration in JSON. `onDone` runs only if that succeeds. */
    importMcpServers: (json: string, onDone: () => void) =>
      run("import", async () => {
        setNotice("");
        const { added = [] } = await requestServers<ServerList & { added?: readonly string[] }>("/import", {
          method: "POST",
          json: { json },
        });
        setNotice(translate("mcp.imported", { names: added.join(", ") }));
        onDone();
      }),

    /** Changes the listed server, or adds a new one. `onDone` runs only if that succeeds. */
    saveMcpServer: (form: McpServerForm, listed: McpServer | undefined, onDone: () => void) =>
      run("save", async (attemptId) => {
        setNotice("");
        const body = buildMcpServerBody(form, listed);
        if (listed) {
          await requestServers(pathOf(listed.name), { method: "PUT", json: { ...body, enabled: listed.enabled } });
          setProbe(listed.name); // the last test used the previous settings
          setNotice(translate("mcp.updated", { name: listed.name }));
        } else {
          const name = form.name.trim();
          const list = await requestServers("", { method: "POST", json: { name, ...body }, attemptId });
          // The platform turns a new server on at once.
          const isOn = list.servers?.some((server) => server.name === name && server.enabled);
          setNotice(isOn ? toggledText(name, true) : translate("mcp.saved", { name }));
        }
        onDone();
      }),

    toggleMcpServer: ({ name, enabled }: McpServer) =>
      run(`toggle ${name}`, async () => {
        await requestServers(pathOf(name), { method: "PATCH", json: { enabled: !enabled } });
        setNotice(toggledText(name, !enabled));
      }),

    deleteMcpServer: ({ name }: McpServer, onDone: () => void) =>
      run(`remove ${name}`, async () => {
        setNotice(""); // the notice may be about this server
        await requestServers(pathOf(name), { method: "DELETE" });
        setProbe(name);
        onDone();
      }),

    testMcpServer: ({ name }: McpServer) =>
      run(`test ${name}`, async () => {
        setProbe(name);
        const probe = await fetchLocalApi<McpProbe>(`/api/mcp/servers${pathOf(name)}/test`, { method: "POST" }).catch(
          (failure): McpProbe => ({ ok: false, error: reasonOf(failure) }),
        );
        setProbe(name, probe);
      }),
  };
}

function pathOf(name: string): string {
  return `/${encodeURIComponent(name)}`;
}

function toggledText(name: string, isOn: boolean): string {
  return translate("mcp.toggled", { name, state: translate(isOn ? "mcp.state.on" : "mcp.state.off") });
}
