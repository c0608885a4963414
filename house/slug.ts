/** A name as a part of an address: "Palm Jumeirah" gives "palm-jumeirah". */
export const slug = (name: string) => name.toLowerCase().replace(/[^a-z0-9]+/g, "-");
