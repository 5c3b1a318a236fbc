import { Model, mapTable, Types } from '../RecordBase'
import type { FormConfig, FormFieldConfig } from './TripWorkflowForm'

/** A type of document that the carrier's drivers can fill in, with its form. */
export class DocumentScheme extends mapTable({
  name: 'DocumentScheme',
  tableName: 'documentScheme',
  fields: {
    id: Types.ID(),
    remoteId: Types.STR({ backendName: 'id' }),
    carrierId: Types.INT(),
    createdAt: Types.DATETIME({ backendName: 'created_at' }),
    updatedAt: Types.DATETIME({ backendName: 'updated_at' }),
    category: Types.STR({ backendName: 'category' }),
    title: Types.STR({ backendName: 'title' }),
    description: Types.STR({ backendName: 'description' }),
    icon: Types.STR({ backendName: 'icon' }),
    /** The driver can only start a document while the position is known. */
    requiresLocation: Types.BOOL({ backendName: 'requires_location' }),
    /** The driver can only start a document while connected to a vehicle. */
    requiresVehicle: Types.BOOL({ backendName: 'requires_vehicle' }),
    /** No longer offered for new documents. */
    isArchived: Types.BOOL({ backendName: 'is_archived' }),
    defaultSortField: Types.STR({ backendName: 'default_sort_field' }),
    sortableFields: Types.LISTOF(Types.OBJECT(), { backendName: 'sortable_fields' }),
    fields: Types.LISTOF(Types.OBJECT<FormFieldConfig>(), { backendName: 'fields' }),
    /** The form's layout, as XML. */
    template: Types.STR({ backendName: 'template' }),
  },
}) {
  static fromBackend(data: object) {
    return new DocumentScheme(Model.valuesFromBackend(data, DocumentScheme))
  }

  /** The description that the form is built from. */
  get properties(): FormConfig {
    return { name: this.category, fields: this.fields, template: this.template }
  }
}
