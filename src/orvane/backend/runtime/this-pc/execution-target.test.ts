import { afterEach, expect, test, vi } from "vitest";
import { resolveExecutionTarget } from "./execution-target";

vi.mock("@/lib/session/identity", () => ({
  currentIdentity: () => ({ userId: "ann" }),
  getToken: async () => "token",
}));

afterEach(() => vi.unstubAllGlobals());

const computer = { target: "computer", workingDirectory: "/home/ann", additionalFolders: ["/tmp", ""] };
const place = { deviceId: "d", deviceName: "Desk" };

test.each([
  { requested: undefined, status: undefined, result: { target: "cloud" } },
  { requested: computer, status: undefined, result: "Working on a computer needs Orvane Zoravar" },
  { requested: computer, status: { paired: false }, result: "Connect this computer first" },
  { requested: computer, status: place, folder: {}, result: "/home/ann does not exist on this computer" },
  {
    requested: computer,
    status: place,
    folder: { exists: true },
    result: "Choose /home/ann in the folder picker first",
  },
  {
    requested: computer,
    status: place,
    folder: { exists: true, approved: true },
    result: { ...place, ...computer, additionalFolders: ["/tmp"] },
  },
  {
    requested: { target: "computer", workingDirectory: "", additionalFolders: "/tmp" },
    status: place,
    result: { ...place, target: "computer" },
  },
])(
  "a thread set to $requested, on a computer with $status and $folder, runs at $result",
  async ({ requested, status, folder, result }) => {
    const localComputer = { status: async () => ({ paired: true, ...status }), checkFolder: async () => folder };
    vi.stubGlobal("vyr", status && { localComputer });
    const resolved = await resolveExecutionTarget(requested).catch(({ message }) => message);
    expect(resolved).toEqual(result);
  },
);
