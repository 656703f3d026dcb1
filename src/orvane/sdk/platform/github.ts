import { QUIET, sdkRest } from "../rest/rest";

const PATH = "/projects/github";

/** Links between projects and GitHub repositories. */
export const github = {
  linkRepository: (link: object) => sdkRest.post("/projects/link-repository", link, QUIET),
  getInstallation: (account: string) =>
    sdkRest.get(`${PATH}/installation`, { ...QUIET, query: { account_id: account } }),
  listInstallations: (account: string) =>
    sdkRest.get(`${PATH}/installations`, { ...QUIET, query: { account_id: account } }),
  listLinkableInstallations: (wanted: object) => sdkRest.post(`${PATH}/installations/linkable`, wanted, QUIET),
  listRepositories: (
    account: string,
    installation?: string,
    { search, limit }: { readonly search?: string; readonly limit?: number } = {},
  ) =>
    sdkRest.get(`${PATH}/repositories`, {
      ...QUIET,
      query: { account_id: account, installation_id: installation, search: search?.trim(), limit },
    }),
  listRepositoryBranches: (account: string, installation: string, repository: string) =>
    sdkRest.get(`${PATH}/repository-branches`, {
      ...QUIET,
      query: { account_id: account, installation_id: installation, repo_full_name: repository },
    }),
  linkInstallation: (link: object) => sdkRest.post(`${PATH}/installations/link`, link, QUIET),
  saveInstallation: (installation: object) => sdkRest.post(`${PATH}/installation`, installation, QUIET),
  deleteInstallation: (account: string, installation?: string) =>
    sdkRest.delete(`${PATH}/installation`, { query: { account_id: account, installation_id: installation } }),
};
