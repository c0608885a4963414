/*
 * Maps the opening words of a message to the workflows whose forms do what it asks. Each entry
 * pairs a start-anchored pattern, built by opensWith, with capability ids in order of preference.
 * The entries are read from the top, so a new pattern that overlaps an older one takes effect only
 * if it stands before it.
 */
import { opensWith } from "./chatTextPatterns";

interface PreparedForm {
  /** The workflows that have the form, the preferred one first. */
  ids: readonly string[];
  /**
   * Anchored at the start only: "create a requirement for a villa" fits, but "please create a
   * requirement" doesn't unless the courtesy is cut off first.
   */
  pattern: RegExp;
}

/**
 * Bare alternatives without a group, so they must stand inside brackets where they are inserted.
 * "commercial" is both a home here and an adjective in the selling pattern, so "sell my
 * commercial" and "sell my commercial building" both fit.
 */
const HOMES = "property|villa|apartment|townhouse|penthouse|land|plot|parcel|commercial|building|home";

/** What a member does in a form of the House, which is opened for it. The first that fits decides. */
export const PREPARE_FORM_PATTERNS: readonly PreparedForm[] = [
  {
    ids: ["shared.meetings.open"],
    pattern: opensWith`(start|create|schedule) ((a|new|my) )?(meeting|video call)`,
  },
  {
    ids: ["shared.chat_files.open"],
    pattern: opensWith`(save|export|download) ((this|my|the) )?(chat|conversation|transcript)`,
  },
  {
    ids: ["shared.mailbox.open"],
    pattern: opensWith`(connect|disconnect|sync) ((my|the|a) )?(mailbox|email)`,
  },
  {
    ids: ["partner.inventory.upload"],
    pattern: opensWith`(upload|import|add) ((a|an|new|my) )*(property|inventory|stock|listing|properties)\b`,
  },
  {
    ids: ["capital.redemption.form"],
    pattern: opensWith`redeem\b | (request|create|submit) ((a|my) )?redemption`,
  },
  {
    ids: ["client.disposal.form"],
    pattern: opensWith`
      sell ((my|a|the) )?((construction|development|commercial) )?(${HOMES}) | (create|open) (a )?disposal |
      (i want|i would like|i wish|i need) (zorv ?qent|the house|you) to sell |
      (i want|i would like|i wish) to sell | (ask|instruct) (zorv ?qent|the house) to sell
    `,
  },
  {
    ids: ["client.requirement.form", "capital.requirement.form"],
    pattern: opensWith`(create|add) ((a|my|the|new) )*requirement`,
  },
  {
    ids: ["client.requirements.open", "capital.requirements.open"],
    pattern: opensWith`(activate|edit) ((a|my|the) )*requirement`,
  },
  {
    ids: ["broker.opportunities.open"],
    pattern: opensWith`
      register ((a|my|the) )?(buyer|client) | (request|place|create) ((a|new) )?(hold|reservation)
    `,
  },
  {
    ids: ["partner.signatures.open", "capital.signatures.open", "client.signatures.open", "house.contracts.open"],
    pattern: opensWith`(sign|review and sign) ((a|my|the) )?(contract|agreement|document)`,
  },
  {
    ids: ["corporate.services.open"],
    pattern: opensWith`(create|submit|start) ((a|new|my) )?corporate (project|mandate|request)`,
  },
];
