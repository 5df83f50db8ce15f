#pragma once

namespace ruvo {

/// Makes those models that outlive logins and must hear from the server before a screen asks for
/// them.
void StartModels();

}  // namespace ruvo
