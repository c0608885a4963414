import { passages } from "../conversations/laws";
import { publicReport } from "../market/publicReports";
import { places } from "../places/places";
import { type PropertyPage, propertyPages } from "./propertyPages";

/** A page of the public web as its text reads. */
export interface WebPage {
  title: string;
  paragraphs: string[];
}

const address = (url: string) =>
  url
    .trim()
    .replace(/[?#].*$/, "")
    .replace(/\/$/, "")
    .toLowerCase();

export const findPropertyPage = (url: string) => propertyPages.find((page) => page.url === address(url));

/** What a property's page states. */
export const propertyLines = ({ building, community, emirate, beds, size_sqft, price }: PropertyPage) => [
  `Building: ${building}`,
  `Community: ${community}, ${emirate}`,
  `Bedrooms: ${beds}`,
  `Size: ${size_sqft} sq ft`,
  `Price: AED ${price.toLocaleString("en-US")}`,
];

/** What newspapers write about some emirates' markets, one paragraph each. */
const reports = (...emirates: string[]) =>
  emirates.flatMap((emirate) => {
    const report = publicReport({ emirate, area: "", rooms: "", usage: "" }, [], "");
    return report ? [report.answer.replace(/^- |\*\*/gm, "").replaceAll("\n", " ")] : [];
  });

/** Pages that the concierge and the counsel line name as their sources. */
const sources: Record<string, () => WebPage> = {
  "https://gulf-property-review.example/monthly": () => ({
    title: "Gulf Property Review, monthly digest",
    paragraphs: reports("Dubai", "Abu Dhabi"),
  }),
  "https://northern-emirates-homes.example/figures": () => ({
    title: "Northern Emirates Homes, figures",
    paragraphs: reports("Sharjah", "Ajman", "Ras Al Khaimah", "Umm Al Quwain", "Fujairah"),
  }),
  "https://gulf-property-review.example/law": () => ({
    title: "Gulf Property Review, the law explained",
    paragraphs: passages.map(({ answer }) => answer.replace(/ \[\d\]/g, "")),
  }),
};

/** A page that the House has in its records; it has no other way into the web. */
export function findWebPage(url: string): WebPage | undefined {
  const asked = address(url);
  const property = findPropertyPage(url);
  if (property) return { title: property.title, paragraphs: propertyLines(property) };
  const source = Object.hasOwn(sources, asked) && sources[asked];
  if (source) return source();
  const place = places.find(({ website }) => website === asked);
  if (place) return { title: place.name, paragraphs: [place.address, ...place.hours, `Telephone: ${place.phone}`] };
  const passage = passages.find(({ laws }) => laws.some((law) => law.url === asked));
  const law = passage?.laws.find((each) => each.url === asked);
  return passage && law && { title: law.title, paragraphs: [law.citation, passage.answer.replace(/ \[\d\]/g, "")] };
}
