import { backendUrl, readToken } from "../configuration";
import { QUIET, sdkRest } from "../rest/rest";

const LIST_TIMEOUT_MS = 15_000;

export interface RepositoryPath {
  readonly ref?: string;
  readonly path?: string;
}

/** The files in a project's repository, as opposed to those on a sandbox's disk. */
export function projectFiles(project: string) {
  const path = `/projects/${project}/files`;
  return {
    list: ({ ref, path: folder }: RepositoryPath = {}) => sdkRest.get(path, { ...QUIET, query: { ref, path: folder } }),
    read: (file: string, ref?: string) => sdkRest.get(`${path}/content`, { ...QUIET, query: { path: file, ref } }),
    /** Searches file names and, with `content`, also the text of the files. */
    search: (q: string, { content, ref, limit }: { content?: boolean; ref?: string; limit?: number } = {}) =>
      sdkRest.get(`${path}/search`, {
        query: { q, content: content ? "1" : undefined, ref, limit: limit || undefined },
      }),
    history: (file: string, { ref, limit, skip }: { ref?: string; limit?: number; skip?: number } = {}) =>
      sdkRest.get(`${path}/history`, { query: { path: file, ref, limit, skip } }),
    archive: (ref?: string, folder?: string) => downloadArchive(`${path}/archive`, { ref, path: folder }),
  };
}

export function projectGit(project: string) {
  const path = `/projects/${project}`;
  const commitPath = (commit: string) => `${path}/commits/${encodeURIComponent(commit)}`;
  return {
    commits: () => sdkRest.get(`${path}/commits`),
    commit: (commit: string) => sdkRest.get(commitPath(commit)),
    commitDiff: (commit: string) => sdkRest.get(`${commitPath(commit)}/diff`),
    branches: () => sdkRest.get(`${path}/branches`),
    versionDiff: ({ from, into }: { readonly from: string; readonly into: string }) =>
      sdkRest.get(`${path}/version-diff`, { query: { from, into } }),
    inviteCollaborator: (userName: string, permission = "write") =>
      sdkRest.post(`${path}/git/collaborators`, { github_username: userName, permission }),
  };
}

export function projectChangeRequests(project: string) {
  const path = `/projects/${project}/change-requests`;
  return {
    list: () => sdkRest.get(path, { ...QUIET, timeout: LIST_TIMEOUT_MS }),
    get: (request: string) => sdkRest.get(`${path}/${request}`),
    diff: (request: string) => sdkRest.get(`${path}/${request}/diff`),
    mergePreview: (request: string) => sdkRest.get(`${path}/${request}/merge-preview`),
    open: (request: object) => sdkRest.post(path, request),
    merge: (request: string, options: object = {}) => sdkRest.post(`${path}/${request}/merge`, options, QUIET),
    close: (request: string) => sdkRest.post(`${path}/${request}/close`, {}),
    reopen: (request: string) => sdkRest.post(`${path}/${request}/reopen`, {}),
    requestChanges: (request: string, feedback: string) =>
      sdkRest.post(`${path}/${request}/request-changes`, { feedback }),
  };
}

/**
 * Downloads an archive of a repository folder. It bypasses the request timeout and the configured `fetch`, because an
 * archive can be large.
 */
async function downloadArchive(path: string, { ref, path: folder }: RepositoryPath): Promise<Blob> {
  const token = await readToken();
  const query = new URLSearchParams({ ...(ref && { ref }), ...(folder && { path: folder }) });
  const url = `${backendUrl()}${path}${query.size > 0 ? `?${query}` : ""}`;
  const response = await fetch(url, { headers: { Authorization: `Bearer ${token ?? ""}` } });
  if (!response.ok) throw new Error((await response.text()) || `Failed to download (HTTP ${response.status})`);
  return response.blob();
}
