/** Seats that look for homes themselves, and may leave the search to the House. */
export const isSeeker = (role: string): boolean => ["client", "investor", "capital"].includes(role);

/** Seats that may ask the House to buy a home. */
export const isBuyer = (role: string): boolean => role === "client" || role === "investor";
