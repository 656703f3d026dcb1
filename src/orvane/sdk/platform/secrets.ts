import { QUIET, sdkRest } from "../rest/rest";

/** A project's secrets, and its accounts with model providers. */
export function projectSecrets(project: string) {
  const path = `/projects/${project}`;
  const secretPath = (name: string) => `${path}/secrets/${encodeURIComponent(name)}`;
  return {
    list: () => sdkRest.get(`${path}/secrets`, QUIET),
    upsert: (secret: object) => sdkRest.post(`${path}/secrets`, secret),
    setStrategy: (name: string, strategy: string, fields: object = {}) =>
      sdkRest.put(`${secretPath(name)}/strategy`, { strategy, ...fields }),
    broker: (name: string, settings: object) => sdkRest.post(`${secretPath(name)}/broker`, settings),
    remove: (name: string) => sdkRest.delete(secretPath(name)),
    setPersonal: (name: string, secret: object) => sdkRest.put(`${secretPath(name)}/personal`, secret),
    removePersonal: (name: string) => sdkRest.delete(`${secretPath(name)}/personal`),
    setGitCredential: (credential: object) => sdkRest.put(`${path}/git-credential`, credential),
    startProviderOAuth: (provider: string, { sharing }: { readonly sharing?: string } = {}) =>
      sdkRest.post(`${path}/oauth/${provider}/start`, { sharing }),
    pollProviderOAuth: (provider: string, flow: string) =>
      sdkRest.post(`${path}/oauth/${provider}/poll`, { flow_id: flow }),
    removeProviderOAuth: (provider: string) => sdkRest.delete(`${path}/oauth/${encodeURIComponent(provider)}`),
  };
}
