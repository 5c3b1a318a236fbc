/** How many of the driver's newest documents are kept on the phone. */
export const MaxDocumentsToSync = 20

export const DocumentIcons = {
  FuelReceipt: 'fuel_receipt',
  BillOfLading: 'bill_of_lading',
  GenericDocument: 'generic_document',
} as const
