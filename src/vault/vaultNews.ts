import { raise } from "../shell/houseEvents";

declare module "../shell/houseEvents" {
  interface HouseEvents {
    /** The member's Vault has something new. */
    "zq:vault-filed": undefined;
  }
}

/** Whoever puts something into the Vault says so; lists of it that are open are then read again. */
export const tellVaultFiled = () => raise("zq:vault-filed");
