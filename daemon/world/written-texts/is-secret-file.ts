import { basename } from "node:path";

const settings = /^\.env|\.env$|^\.?(netrc|npmrc|pypirc|pgpass|htpasswd|git-credentials|dockercfg)$/i;
const keys = /^id_(rsa|dsa|ecdsa|ed25519)|\.(pem|key|p8|p12|pfx|ppk|jks|keystore|kdbx|tfvars|tfstate)$/i;
const named = /(^|[._-])(credentials?|secrets?)(\.(json|ya?ml|toml|ini|conf|properties|txt|enc))?$/i;

/** Going by its name, it may hold a password or a key. */
export function isSecretFile(path: string): boolean {
  const name = basename(path);
  return [settings, keys, named].some((kind) => kind.test(name));
}
