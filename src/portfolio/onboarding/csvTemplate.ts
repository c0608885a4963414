/*
 * Offers a sample CSV for download, built in the browser from a fixed text.
 */
import { saveFile } from "../../ui/files/saveFile";

/**
 * Each row has the header's twelve columns in the same order. Nothing is quoted, so a comma inside
 * a value would shift the columns after it.
 */
const PORTFOLIO_CSV_TEMPLATE = `title,project_name,area,unit_number,category,size_sqft,bedrooms,acquisition_price_aed,current_valuation_aed,annual_rent_aed,debt_outstanding_aed,spv_entity
Palm Jumeirah Villa,Palm Views,Palm Jumeirah,Villa 12,completed,7500,5,28000000,32500000,1200000,0,Zorv Holding Ltd
Downtown Luxury Suite,Il Primo,Downtown Dubai,3402,completed,3100,3,14500000,16800000,650000,4200000,Al Zorv Trust
Creek Horizon Off-Plan,Creek Horizon,Dubai Creek Harbour,1804,off_plan,1450,2,2400000,2950000,0,0,Private Portfolio`;

export const downloadPortfolioTemplate = () =>
  saveFile(new Blob([PORTFOLIO_CSV_TEMPLATE], { type: "text/csv;charset=utf-8;" }), "zorv_qent_portfolio_template.csv");
