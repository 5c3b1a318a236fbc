/** What the demo carrier wants from its drivers. */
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
]
