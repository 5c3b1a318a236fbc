/** The documents that the demo carrier wants from its drivers. */
export const documentSchemes = [
  {
    category: 'Fuel Receipt',
    title: 'Fuel Receipt',
    description: 'Fuel bought on the road',
    icon: 'fuel_receipt',
    requires_location: false,
    requires_vehicle: false,
    default_sort_field: 'amount',
    sortable_fields: [{ name: 'amount', title: 'Amount' }],
    fields: [
      {
        name: 'gallons',
        type: 'float',
        required: true,
        validator: ['min_value', 0, 'Gallons cannot be negative.'],
      },
      { name: 'amount', type: 'float', required: true, validator: ['monetary', false] },
      { name: 'receipt', type: 'file', required: true },
      { name: 'comment', type: 'text', validator: ['max_length', 60] },
    ],
    template: `<Form title="Fuel Receipt" icon="cart" totalPages="1">
      <Page pageNumber="1">
        <TextInput name="gallons" title="Gallons" keyboardType="numeric" />
        <TextInput name="amount" title="Amount in USD" keyboardType="numeric" />
        <PhotoScanner name="receipt" title="Receipt" scanButtonText="SCAN" rescanButtonText="SCAN AGAIN" />
        <TextInput name="comment" title="Comment" lines="2" />
      </Page>
    </Form>`,
  },
  {
    category: 'Bill of Lading',
    title: 'Bill of Lading',
    description: 'What was loaded, and what of it arrived',
    icon: 'bill_of_lading',
    requires_location: false,
    requires_vehicle: false,
    default_sort_field: 'delivered',
    sortable_fields: [{ name: 'delivered', title: 'Pieces delivered' }],
    fields: [
      { name: 'loaded', type: 'text', required: true },
      { name: 'damaged', type: 'bool', required: true },
      { name: 'damage', type: 'text', required: true },
      { name: 'delivered', type: 'text', required: true },
    ],
    template: `<Form title="Bill of Lading" icon="cargo" totalPages="2">
      <Page pageNumber="1">
        <TextInput name="loaded" title="Pieces loaded" />
        <Switch name="damaged" text="Damaged" />
        <View hideOnFalseyFieldValue="damaged">
          <TextInput name="damage" title="What is damaged" />
        </View>
      </Page>
      <Page pageNumber="2">
        <TextInput name="delivered" title="Pieces delivered" defaultValueFromField="loaded" />
      </Page>
    </Form>`,
  },
]
